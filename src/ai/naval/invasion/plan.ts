import type { Blob } from '@/simulation/analysis/blobs';
import type { Country } from '@/simulation/countries/Country';
import { idsOf } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { Province } from '@/simulation/provinces/Province';

export const navalInvasionStates = { notStarted: 0, preparing: 1, inProgress: 2 } as const;
export type NavalInvasionState = (typeof navalInvasionStates)[keyof typeof navalInvasionStates];

/** What a step of an invasion answers: why it is over, or null while it goes on. */
export type Ending = string | null;

/** One invasion, filled in as it is prepared. */
export interface InvasionPlan {
  /** True once the whole force has gathered in the water off its port. */
  haveUnitsDisembarked: boolean;
  /** May be fractional, and is then rounded up. */
  landTroopRequiredCount: number;
  /** The economy builds landing craft until there are this many. */
  minimumLandingCraftRequiredCount: number;
  targetCountry: Country | null;
  startingPortProvince: Province | null;
  /** The sea off the beach. */
  targetWaterProvince: Province | null;
  /** The enemy's land as it was when it was chosen. */
  targetBlob: Blob | null;
  reservedLandUnitIds: number[];
  reservedLandingCraftIds: number[];
  reservedNavyFleetIds: number[];
  /** The country's warships all lie in other seas, and the way is safe enough without them. */
  sailsAlone: boolean;
}

export type InvasionPlanRecord = ReturnType<typeof writePlan>;

export function writePlan(plan: InvasionPlan) {
  return {
    haveUnitsDisembarked: plan.haveUnitsDisembarked,
    landTroopRequiredCount: plan.landTroopRequiredCount,
    minimumLandingCraftRequiredCount: plan.minimumLandingCraftRequiredCount,
    targetCountryId: plan.targetCountry?.id ?? null,
    startingPortProvinceId: plan.startingPortProvince?.id ?? null,
    targetWaterProvinceId: plan.targetWaterProvince?.id ?? null,
    targetBlobProvinceIds: plan.targetBlob && idsOf(plan.targetBlob),
    reservedLandUnitIds: [...plan.reservedLandUnitIds],
    reservedLandingCraftIds: [...plan.reservedLandingCraftIds],
    reservedNavyFleetIds: [...plan.reservedNavyFleetIds],
    sailsAlone: plan.sailsAlone,
  };
}

/** Without a record, a blank plan. */
export function readPlan(game: GameProcessor, saved: Partial<InvasionPlanRecord> = {}): InvasionPlan {
  const targetProvinces = game.findProvinces(saved.targetBlobProvinceIds ?? []);
  return {
    haveUnitsDisembarked: saved.haveUnitsDisembarked ?? false,
    landTroopRequiredCount: saved.landTroopRequiredCount ?? 0,
    minimumLandingCraftRequiredCount: saved.minimumLandingCraftRequiredCount ?? 0,
    targetCountry: game.resolveCountry(saved.targetCountryId) ?? null,
    startingPortProvince: game.PROVINCES.get(saved.startingPortProvinceId) ?? null,
    targetWaterProvince: game.PROVINCES.get(saved.targetWaterProvinceId) ?? null,
    targetBlob: targetProvinces.length > 0 ? new Set(targetProvinces) : null,
    reservedLandUnitIds: [...(saved.reservedLandUnitIds ?? [])],
    reservedLandingCraftIds: [...(saved.reservedLandingCraftIds ?? [])],
    reservedNavyFleetIds: [...(saved.reservedNavyFleetIds ?? [])],
    sailsAlone: saved.sailsAlone ?? false,
  };
}
