/** For the screen. The rules clamp with `detMat`, which also rounds. */
export function clamp(value: number, low: number, high: number): number {
  return Math.min(Math.max(value, low), high);
}

/** Where a box of this size starts so that it ends within the room. One that is too large starts at 0. */
export function keepInside(start: number, size: number, room: number): number {
  return Math.max(0, Math.min(start, room - size));
}
