/**
 * Where a thing whose home is `homeX` stands as seen from `cameraX`: its copy in the strip from half a map to the
 * left of the camera (included) to half a map to the right (excluded). Every layer asks here.
 */
export function nearestCopyX(homeX: number, cameraX: number, mapWidth: number): number {
  return homeX - Math.round((homeX - cameraX) / mapWidth) * mapWidth;
}

/** The same place on the map proper, from 0 up to the map's width. */
export function homeX(x: number, mapWidth: number): number {
  return ((x % mapWidth) + mapWidth) % mapWidth;
}

/** The step east (positive) or west from one place to another, over the seam where that is shorter. */
export function shortestStepX(fromX: number, toX: number, mapWidth: number): number {
  return nearestCopyX(toX, fromX, mapWidth) - fromX;
}
