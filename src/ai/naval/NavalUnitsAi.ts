import { groupBy } from '@/simulation/foundations/collections';
import { include } from '@/simulation/foundations/include';
import { takeHighestWithScores } from '@/simulation/foundations/ordering';
import { findByIds, idsOf } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { findNearest, hasPort, isLand, isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isFriendOf } from '@/simulation/wars/allegiance';
import type { AiActor } from '../AiActor';
import type { TroopsAi } from '../land/TroopsAi';
import { filterOwnUnits, isLandingCraft } from '../ownUnits';
import { Planner } from '../Planner';
import { drawPeriod } from '../periods';
import { destinationOf, type Fleet, FleetOrders, type FleetWishes, hasShips, meanOf, type Station } from './fleets';
import { Patrols } from './patrols';
import { RetreatLog, type RetreatLogRecord } from './RetreatLog';
import { SeaValues } from './seaValues';

const MAX_FLEET_COUNT = 3;
const PROVINCES_PER_FLEET = 100;
const SHIPS_PER_FLEET = 25;
/** By how much a fleet's morale may lag behind its strength for it to sail. */
const MORALE_TOLERANCE = 0.1;
/** The strength with which a fleet leaves port, drawn anew in every pass. */
const SAILING_STRENGTH = { least: 0.6, spread: 0.4, moreAtPeace: 0.2 };

export interface NavalUnitsAiRecord {
  tickFrequency: number;
  patrolInfluenceMap: [provinceId: number, influence: number][];
  unitRetreatData: RetreatLogRecord;
  fleetCount: number;
  fleetsArray: number[][];
}

interface FleetSurvey {
  freeFleetsArray: Fleet[];
  /** For each of them: all that it can reach, the best first. */
  fleetInfluenceMaps: Station[][];
}

export interface NavalUnitsAi extends FleetOrders, Patrols, SeaValues {}

/** Commands the warships and carriers, in up to three fleets that patrol, escort, hunt and go home to mend. */
export class NavalUnitsAi extends Planner<NavalUnitsAiRecord> {
  readonly tickFrequency: number;
  fleetCount: number;
  /** A fleet that has lost all its ships keeps its place until the ships are dealt out again. */
  fleetsArray: Unit[][];

  /** By the id of the sea. */
  readonly patrolInfluenceMap: Map<number, number>;
  /** Growth in a pass. */
  readonly patrolInfluenceTickRate = 0.005;
  readonly patrolInfluenceCoastalMultiplier = 1.5;
  readonly patrolInfluenceMaxValue = 4;
  readonly patrolInfluenceEnemySightingValue = 2;
  readonly patrolInfluenceWeight = 1;
  readonly escortAndCombatInfluenceWeight = 1;
  /** In steps from the coast. */
  readonly navalPatrolMaxDistance = 3;
  private readonly retreats: RetreatLog;

  // Made anew in each pass
  /** The ships that no invasion has claimed, without landing craft. */
  totalNavalUnits: Unit[] = [];
  idleLandingCrafts: Unit[] = [];
  /** How many of the country's troops and landing craft are in a sea or bound for it. */
  readonly friendlyTroopsInWaterMap = new Map<Province, number>();

  constructor(
    aiActor: AiActor,
    readonly troopsAi: TroopsAi,
    saved?: Partial<NavalUnitsAiRecord> | null,
  ) {
    super(aiActor);
    this.tickFrequency = saved?.tickFrequency ?? drawPeriod('navy', aiActor.constructionRng.quick);
    this.fleetCount = saved?.fleetCount ?? 1;
    this.fleetsArray = saved?.fleetsArray?.map((ids) => findByIds(this.gameProcessor.UNITS, ids)) ?? [];
    this.patrolInfluenceMap = new Map(saved?.patrolInfluenceMap);
    this.retreats = new RetreatLog(saved?.unitRetreatData);
  }

  /** With `debug` no ship is given an order, and the answer tells what the fleets would choose from. */
  onTick(debug = false): FleetSurvey | undefined {
    return this.isDue(this.tickFrequency) ? this.command(debug) : undefined;
  }

  command(debug = false): FleetSurvey | undefined {
    const { country } = this;
    const vessels = filterOwnUnits(
      country,
      (unit) => unit.category === unitCategories.WATER && !unit.aiReservedNavalInvasion,
    );
    this.totalNavalUnits = vessels.filter((unit) => !isLandingCraft(unit));
    this.idleLandingCrafts = vessels.filter(isLandingCraft);
    if (this.totalNavalUnits.length === 0) return undefined;

    this.retreats.forgetOld(this.gameProcessor.gameTickCounter);
    this.organiseFleets();
    const freeFleets = this.removeRepairingFleets();
    this.resetPatrolInfluenceAroundFleets();
    this.updatePatrolInfluence();
    if (country.provincesWithinNavalRangeSet.size === 0) return undefined;
    if (debug) {
      const fleetInfluenceMaps = this.rankStations(freeFleets, country.provincesWithinNavalRangeSet.size).map(
        ({ stations }) => stations,
      );
      return { freeFleetsArray: freeFleets, fleetInfluenceMaps };
    }

    this.assignFleetsIteratively(this.rankStations(freeFleets));
    this.callStragglersIntoPort(this.fleetsArray.filter(hasShips).filter((fleet) => !freeFleets.includes(fleet)));
    this.returnIdleLandingCraftsToPort(this.idleLandingCrafts);
    return undefined;
  }

  onUnitForcedRetreat(unit: Unit): void {
    if (unit.category !== unitCategories.WATER || isLandingCraft(unit)) return;
    this.retreats.record(unit, this.gameProcessor.gameTickCounter);
  }

  onUnitRemove(unit: Unit): void {
    if (unit.category !== unitCategories.WATER) return;
    this.fleetsArray = this.fleetsArray.map((ships) => ships.filter((ship) => ship !== unit));
  }

  calculateOptimalFleetCount(): number {
    const shipCount = this.totalNavalUnits.length;
    const need =
      (this.country.provincesWithinNavalRangeSet.size / PROVINCES_PER_FLEET + shipCount / SHIPS_PER_FLEET) / 2;
    return Math.min(MAX_FLEET_COUNT, Math.max(1, detMat.floor(need)), shipCount);
  }

  /** The fleets stay as they are until their number changes or a ship is in none of them. */
  private organiseFleets(): void {
    const count = this.calculateOptimalFleetCount();
    this.fleetsArray = this.fleetsArray.map((ships) => ships.filter((ship) => ship.ownerCountry === this.country));
    const inFleets = new Set(this.fleetsArray.flat());
    if (count === this.fleetCount && this.totalNavalUnits.every((ship) => inFleets.has(ship))) return;
    this.fleetCount = count;
    this.fleetsArray = Array.from({ length: count }, (_, fleet) =>
      this.totalNavalUnits.filter((_ship, place) => place % count === fleet),
    );
  }

  /** The fleets that are free to sail. */
  removeRepairingFleets(): Fleet[] {
    return this.fleetsArray
      .filter(hasShips)
      .filter((fleet) => !this.staysInPort(fleet) && !fleet.some((ship) => ship.aiReservedNavalInvasion));
  }

  private staysInPort(fleet: Fleet): boolean {
    if (!isLand(fleet[0].currentProvince)) return false;
    const { aiRandom, gameTickCounter } = this.gameProcessor;
    const { least, spread, moreAtPeace } = SAILING_STRENGTH;
    const wantedStrength = least + spread * aiRandom.quick() + (this.country.isAtWar ? 0 : moreAtPeace);
    const strength = meanOf(fleet, (ship) => ship.strengthFraction);
    return (
      strength < wantedStrength ||
      meanOf(fleet, (ship) => ship.getMoraleFraction()) < strength - MORALE_TOLERANCE ||
      fleet.some((ship) => this.retreats.isResting(ship, gameTickCounter))
    );
  }

  /** Each other fleet can spoil one choice at most, so a fleet needs no more choices than there are fleets. */
  rankStations(freeFleets: readonly Fleet[], choices = freeFleets.length): FleetWishes[] {
    if (freeFleets.length === 0) return [];
    const baseInfluenceOf = this.computeBaseInfluenceMap();
    const range = [...this.country.provincesWithinNavalRangeSet];
    return freeFleets.map((fleet) => {
      const isReachable = this.getReachableProvincesForFleet(fleet);
      const individualise = this.computeFleetIndividualisedInfluenceMap(fleet, freeFleets);
      const best = takeHighestWithScores(range.filter(isReachable), choices, (province) =>
        individualise(province, baseInfluenceOf(province)),
      );
      return { fleet, stations: best.map(({ item, score }) => ({ province: item, influence: score })) };
    });
  }

  /** Ships that lie at sea while their fleet waits in port would starve there, and keep it waiting. */
  private callStragglersIntoPort(waitingFleets: Fleet[]): void {
    const isStraggler = (ship: Unit) =>
      isWater(ship.currentProvince) && ship.isStationary && !ship.aiReservedNavalInvasion;
    for (const fleet of waitingFleets) {
      const port = fleet[0].currentProvince;
      const stragglers = isLand(port) ? fleet.filter(isStraggler) : [];
      if (stragglers.length > 0) this.troopsAi.moveTroops(idsOf(stragglers), port.id);
    }
  }

  returnIdleLandingCraftsToPort(crafts: readonly Unit[]): void {
    const { country } = this;
    const isAdrift = (craft: Unit) => {
      const goal = destinationOf(craft);
      const isHomeward = goal && isLand(goal) && hasPort(goal) && isFriendOf(country, goal.ownerCountry);
      return !isLand(craft.currentProvince) && !isHomeward;
    };
    const ports = [...country.portProvinceSet].filter((port) => port.ownerCountry === country);
    for (const [port, group] of groupBy(crafts.filter(isAdrift), (craft) =>
      findNearest(craft.currentProvince, ports),
    )) {
      this.troopsAi.moveTroops(idsOf(group), port.id);
    }
  }

  serialize(): NavalUnitsAiRecord {
    return {
      tickFrequency: this.tickFrequency,
      patrolInfluenceMap: [...this.patrolInfluenceMap],
      unitRetreatData: this.retreats.serialize(),
      fleetCount: this.fleetCount,
      fleetsArray: this.fleetsArray.map(idsOf),
    };
  }
}

include(NavalUnitsAi, FleetOrders, Patrols, SeaValues);
