/** Smooth noise between -1 and 1 with features about one unit wide; the same on every run. */
export function valueNoise(x: number, y: number): number {
  const [column, row] = [Math.floor(x), Math.floor(y)];
  const [across, down] = [ease(x - column), ease(y - row)];
  const top = corner(column, row) * (1 - across) + corner(column + 1, row) * across;
  const bottom = corner(column, row + 1) * (1 - across) + corner(column + 1, row + 1) * across;
  return top * (1 - down) + bottom * down;
}

function ease(t: number): number {
  return t * t * (3 - 2 * t);
}

function corner(column: number, row: number): number {
  const mixed = Math.imul(column, 0x27d4eb2d) ^ Math.imul(row, 0x165667b1);
  const spread = Math.imul(mixed ^ (mixed >>> 15), 0x85ebca6b);
  return Math.imul(spread ^ (spread >>> 13), 0xc2b2ae35) / 2 ** 31;
}
