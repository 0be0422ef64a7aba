import type { Province } from '../provinces/Province';
import { distanceBetween, findNearest, isWater } from './terrain';

/** The water that a strait between two shores crosses: a canal if there is one, else the smallest detour. */
export function findWaterProvinceBetweenTwoLandProvinces(a: Province, b: Province): Province | null {
  const shared = a.connectingProvinces.filter((water) => isWater(water) && water.connectingProvinces.includes(b));
  const detour = (shore: Province, water: Province) => distanceBetween(shore, water) + distanceBetween(water, b);
  return shared.find((water) => water.isRiverCanal) ?? findNearest(a, shared, detour);
}
