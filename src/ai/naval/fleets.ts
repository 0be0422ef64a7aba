import { groupBy, sumOf } from '@/simulation/foundations/collections';
import { findHighest, highestFirst } from '@/simulation/foundations/ordering';
import { idsOf } from '@/simulation/foundations/values';
import { Journey } from '@/simulation/movement/stepRules';
import { distanceBetween, isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { NavalUnitsAi } from './NavalUnitsAi';

/** Ships that sail together. The first one leads. */
export type Fleet = [leader: Unit, ...others: Unit[]];

export interface Station {
  province: Province;
  influence: number;
}

/** A fleet with the best of the provinces it can reach, in that order. */
export interface FleetWishes {
  fleet: Fleet;
  stations: Station[];
}

/** A province loses this much value to the other fleets for each ship that is sent there. */
const VALUE_TAKEN_PER_SHIP = 0.25;
const OPEN = 1;
const CLOSED = 2;

export function hasShips(ships: Unit[]): ships is Fleet {
  return ships.length > 0;
}

export function meanOf(fleet: Fleet, amountOf: (ship: Unit) => number): number {
  return sumOf(fleet, amountOf) / fleet.length;
}

export function destinationOf(unit: Unit): Province | undefined {
  return unit.targetPath?.at(-1);
}

/** Where the fleets can go, and which of them goes where. */
export class FleetOrders {
  /**
   * A province is judged once, from the side on which it is first met. Nothing is reached through a port.
   * From a port, the other seas beside it count as closed: give its own water as the start to find them all.
   */
  getReachableProvincesForFleet([leader]: Fleet, from?: Province | null): (province: Province) => boolean {
    const start = from ?? leader.currentProvince;
    const journey = new Journey(leader, start, start, false);
    const { pathfinder } = leader.gameProcessor;
    const verdicts = new Uint8Array(leader.gameProcessor.provincesByIndex.length);
    verdicts[start.index] = OPEN;
    const queue = [start];
    for (const province of queue) {
      for (const next of province.connectingProvinces) {
        if (verdicts[next.index]) continue;
        const isBlocked = pathfinder.blocksStep(journey, province, next);
        verdicts[next.index] = isBlocked ? CLOSED : OPEN;
        if (!isBlocked && isWater(next)) queue.push(next);
      }
    }
    return ({ index }) => verdicts[index] === OPEN;
  }

  /** Of several fleets that want one province the nearest gets it, and the others think again. */
  assignFleetsIteratively(this: NavalUnitsAi, wishes: FleetWishes[]): void {
    const waiting = new Set(wishes.filter(({ stations }) => stations.length > 0));
    while (waiting.size > 0) {
      for (const [province, rivals] of groupBy(waiting, ({ stations }) => stations[0]?.province)) {
        const winner = findHighest(rivals, ({ fleet }) => -distanceBetween(fleet[0].currentProvince, province));
        if (!winner) return;
        this.troopsAi.moveTroops(idsOf(winner.fleet), province.id);
        waiting.delete(winner);
        for (const other of waiting) devalue(other, province, winner.fleet.length * VALUE_TAKEN_PER_SHIP);
      }
    }
  }
}

function devalue(wishes: FleetWishes, province: Province, amount: number): void {
  const station = wishes.stations.find((each) => each.province === province);
  if (!station) return;
  station.influence -= amount;
  wishes.stations = highestFirst(wishes.stations, ({ influence }) => influence);
}
