/**
 * Divides a whole number in proportion to the weights. What rounding down leaves over goes to the largest
 * remainders, and among equal ones to the first.
 */
export function apportion(total: number, weights: readonly number[]): number[] {
  const sum = weights.reduce((a, b) => a + b, 0);
  const shares = weights.map((weight) => ({ count: Math.floor((total * weight) / sum), rest: (total * weight) % sum }));
  const leftOver = shares.reduce((left, { count }) => left - count, total);
  for (const share of shares.toSorted((a, b) => b.rest - a.rest).slice(0, leftOver)) share.count++;
  return shares.map(({ count }) => count);
}
