// Questions about the map: what a province is, how far it lies, and what can be reached from it.

import { provinceTypes } from '../kinds';
import type { Province } from '../provinces/Province';

export function isLand(province: Province): boolean {
  return province.type === provinceTypes.LAND;
}

export function isWater(province: Province): boolean {
  return province.type === provinceTypes.WATER;
}

export function hasPort(province: Province): boolean {
  return Boolean(province.buildings.port);
}

/** Between the two centres, across the map's seam where that is shorter. */
export function distanceBetween({ gameProcessor, centerPos: a }: Province, { centerPos: b }: Province): number {
  return gameProcessor.calculateDistanceWithWrapAround(a.x, a.y, b.x, b.y);
}

export function squaredDistanceBetween({ gameProcessor, centerPos: a }: Province, { centerPos: b }: Province): number {
  return gameProcessor.calculateSquaredDistanceWithWrapAround(a.x, a.y, b.x, b.y);
}

/** Of several that are equally near, the first. */
export function findNearest(
  origin: Province,
  candidates: Iterable<Province>,
  measure = squaredDistanceBetween,
): Province | null {
  let nearest: Province | null = null;
  let shortest = Number.POSITIVE_INFINITY;
  for (const candidate of candidates) {
    const distance = measure(origin, candidate);
    if (distance >= shortest) continue;
    nearest = candidate;
    shortest = distance;
  }
  return nearest;
}

/** Every province that can be reached through accepted ones, nearest in steps first. */
export function spreadFrom(start: Province, accepts: (province: Province) => boolean): Set<Province> {
  const reached = new Set([start]);
  for (const province of reached) {
    for (const neighbour of province.connectingProvinces) if (accepts(neighbour)) reached.add(neighbour);
  }
  return reached;
}

/** The same up to a number of steps, with the steps to each. */
export function findWithinSteps(
  start: Province,
  maxSteps: number,
  accepts: (province: Province) => boolean,
): Map<Province, number> {
  const stepsTo = new Map([[start, 0]]);
  for (const [province, steps] of stepsTo) {
    if (steps >= maxSteps) break;
    for (const next of province.connectingProvinces)
      if (accepts(next) && !stepsTo.has(next)) stepsTo.set(next, steps + 1);
  }
  return stepsTo;
}

/** The connected pieces of accepted land that hold one of the provinces, in the order in which those are listed. */
export function findConnectedGroups(
  provinces: Iterable<Province>,
  accepts: (province: Province) => boolean,
): Set<Province>[] {
  const groups: Set<Province>[] = [];
  for (const start of provinces) {
    if (accepts(start) && !groups.some((group) => group.has(start))) groups.push(spreadFrom(start, accepts));
  }
  return groups;
}
