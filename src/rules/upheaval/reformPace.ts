// The pace and price of an ideology reform, shared by the rules and by the panel that previews one.
import { gameConfig } from '@/simulation/config/gameConfig';
import { detMat } from '@/simulation/maths/detMat';

/** Misery and like-minded neighbours speed it up. Both are given as shares from 0 to 1. */
export function getReformSpeed(averageDevastation: number, neighborPressure: number) {
  const devastationBonus = averageDevastation * gameConfig.ideologyReformDevastationSpeedMax;
  const neighborBonus = neighborPressure * gameConfig.ideologyReformNeighborPressureMax;
  return { devastationBonus, neighborBonus, speedMultiplier: 1 + devastationBonus + neighborBonus };
}

export type ReformPace = ReturnType<typeof getReformSpeed>;

/** Money for each resource tick. */
export function getReformCost(grossIncome: number): number {
  return detMat.round(grossIncome * gameConfig.ideologyReformMoneyCostPercent);
}

/** The share of the country that follows the rebels when a reform is cut short at this share of its way. */
export function getCivilWarSupport(progress: number): number {
  return progress * gameConfig.ideologyReformMaxCivilWarSupport;
}
