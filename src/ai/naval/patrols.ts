/*
 * Scores seas by how much they want a patrol: the score rises pass by pass off the country's own
 * coasts and drops where a fleet stands. An update grows the home waters and the rings beyond
 * them, adds an alarm for visible enemy ships in wartime, then removes seas outside naval range.
 * The methods run on a NavalUnitsAi as `this` and share its patrolInfluenceMap, keyed by province
 * id, where a missing entry counts as 0.
 */
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { NavalUnitsAi } from './NavalUnitsAi';

/** The waters off the coast ask for a patrol the more, the longer no fleet has been there. */
export class Patrols {
  resetPatrolInfluenceAroundFleets(this: NavalUnitsAi): void {
    const influences = this.patrolInfluenceMap;
    for (const [leader] of this.fleetsArray) {
      const sea = leader?.currentProvince;
      if (!sea || !isWater(sea)) continue;
      influences.set(sea.id, 0);
      for (const { id } of sea.connectingProvinces.filter(isWater)) {
        const influence = influences.get(id) ?? 0;
        // Halving repeats for each fleet next door, so a sea at 8 between two fleets falls to 4,
        // then to 2.
        if (influence > 0) influences.set(id, influence / 2);
      }
    }
  }

  updatePatrolInfluence(this: NavalUnitsAi): void {
    const { country, gameProcessor, patrolInfluenceMap } = this;
    const { countryBlobsMap, blobToCoastalProvinceMap } = gameProcessor.globalAi;
    const blobs = countryBlobsMap.get(country);
    if (!blobs?.length) return;

    const homeWaters: Province[] = [];
    for (const blob of blobs) {
      for (const { portWaterProvince } of blobToCoastalProvinceMap.get(blob) ?? []) {
        if (portWaterProvince) homeWaters.push(portWaterProvince);
      }
    }
    growOutwards(this, homeWaters);
    // Comes after the growth, whose lower ceiling would otherwise cut a fresh alarm back to
    // patrolInfluenceMaxValue.
    if (country.isAtWar) this.updateEnemySightingInfluence();
    // Home waters grow without a range check, so those out of range are dropped here. A Map allows
    // deleting the current key while it is being iterated.
    for (const id of patrolInfluenceMap.keys()) {
      const sea = gameProcessor.PROVINCES.get(id);
      if (!sea || !country.provincesWithinNavalRangeSet.has(sea)) patrolInfluenceMap.delete(id);
    }
  }

  updateEnemySightingInfluence(this: NavalUnitsAi): void {
    const { country, patrolInfluenceEnemySightingValue: alarm } = this;
    for (const province of country.visibleProvincesSet) {
      if (!isWater(province)) continue;
      for (const { category, ownerCountry } of province.unitSet) {
        if (category !== unitCategories.WATER || !country.isAtWarWith(ownerCountry)) continue;
        raise(this, province, alarm, this.patrolInfluenceMaxValue + alarm);
        // One enemy ship is enough: a larger fleet raises no louder alarm.
        break;
      }
    }
  }
}

/** Ring by ring, and less with each. A sea grows once for every coast that opens onto it. */
function growOutwards(navy: NavalUnitsAi, homeWaters: Province[]): void {
  const range = navy.country.provincesWithinNavalRangeSet;
  const reached = new Set(homeWaters);
  let ring = homeWaters;
  for (let steps = 0; steps <= navy.navalPatrolMaxDistance; steps++) {
    // Falls from 1 at the coast to 0.5 in the last ring. With a maximum distance of 4, ring 2 gets
    // 1 - 2/4 * 0.5 = 0.75.
    const weight = 1 - (steps / navy.navalPatrolMaxDistance) * 0.5;
    const growth = navy.patrolInfluenceTickRate * weight * (steps === 0 ? navy.patrolInfluenceCoastalMultiplier : 1);
    const nextRing: Province[] = [];
    for (const sea of ring) {
      raise(navy, sea, growth, navy.patrolInfluenceMaxValue);
      if (steps === navy.navalPatrolMaxDistance) continue;
      for (const next of sea.connectingProvinces) {
        if (!isWater(next) || reached.has(next) || !range.has(next)) continue;
        // Marked as soon as it is queued, so a sea bordering two seas of this ring enters the next
        // one once.
        reached.add(next);
        nextRing.push(next);
      }
    }
    ring = nextRing;
  }
}

function raise({ patrolInfluenceMap }: NavalUnitsAi, sea: Province, amount: number, ceiling: number): void {
  patrolInfluenceMap.set(sea.id, detMat.min((patrolInfluenceMap.get(sea.id) ?? 0) + amount, ceiling));
}
