import type { Blob } from '@/simulation/analysis/blobs';
import type { Country } from '@/simulation/countries/Country';
import { findHighest } from '@/simulation/foundations/ordering';
import { findByIds, idsOf } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { isLand, isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { facesEnemyOf } from '@/simulation/wars/allegiance';
import { filterOwnUnits } from '../ownUnits';
import type { TroopsAi } from './TroopsAi';

/** The divisions promised to other countries' wars. They become volunteers when they get there. */
export class VolunteerTroops {
  /** Takes those it sends out of the pool. */
  handleVolunteerTroops(this: TroopsAi, pool: Set<Unit>): void {
    const { country, gameProcessor, designatedVolunteerUnitIdsMap: designatedBefore } = this;
    this.designatedVolunteerUnitIdsMap = new Map();
    const home = country.volunteersSentMap.size > 0 && findMainBlob(country);
    if (!home) return;

    for (const [hostId, { divisionCount }] of country.volunteersSentMap) {
      const host = gameProcessor.COUNTRIES.get(hostId);
      const front = host ? findMainFront(host) : [];
      if (!host || front.length === 0) continue;

      const serving = filterOwnUnits(country, (unit) => isServing(unit, host));
      const underWay = findByIds(gameProcessor.UNITS, designatedBefore.get(hostId)).filter(
        (unit) => pool.has(unit) && !isStrandedAtSea(this, unit, front),
      );
      const designated = designate(pool, underWay, home, divisionCount - serving.length);
      if (designated.length > 0) this.designatedVolunteerUnitIdsMap.set(hostId, new Set(idsOf(designated)));

      const group = [...serving, ...designated];
      this.assignUnitsToProvinces(group, spreadEvenly(group.length, front));
      this.moveTroopsToAssignedBorderSegments(group);
      // From the sea they would find no way to attack, and only break off their voyage.
      const ashore = group.filter(({ currentProvince }) => isLand(currentProvince));
      this.attackWithTroops(ashore, host);
    }
  }
}

function isServing(unit: Unit, host: Country): boolean {
  return (
    unit.volunteerForCountryId === host.id && unit.category === unitCategories.LAND && !unit.aiReservedNavalInvasion
  );
}

/** Its host may have lost the last port. Left in the pool, the unit is called home. */
function isStrandedAtSea(troops: TroopsAi, unit: Unit, front: Province[]): boolean {
  return unit.isStationary && isWater(unit.currentProvince) && !troops.canUnitReachBlob(unit, new Set(front));
}

/** The largest, and of equals the last. */
function findMainBlob(country: Country): Blob | undefined {
  const blobs = country.gameProcessor.globalAi.countryBlobsMap.get(country) ?? [];
  return findHighest(blobs.toReversed(), (blob) => blob.size);
}

function findMainFront(country: Country): Province[] {
  return [...(findMainBlob(country) ?? [])].filter((province) => facesEnemyOf(country, province));
}

/** All who are under way already, and as many from home as are missing. */
function designate(pool: Set<Unit>, underWay: Unit[], home: Blob, wantedCount: number): Unit[] {
  for (const unit of underWay) pool.delete(unit);
  const missing = Math.max(0, wantedCount - underWay.length);
  const fresh = [...pool].filter((unit) => home.has(unit.currentProvince)).slice(0, missing);
  for (const unit of fresh) pool.delete(unit);
  return [...underWay, ...fresh];
}

function spreadEvenly(count: number, front: Province[]): Map<Province, number> {
  const each = detMat.floor(count / front.length);
  const rest = count % front.length;
  return new Map(front.slice(0, count).map((province, place) => [province, each + Number(place < rest)]));
}
