/** The item with the highest score; the first of equals. */
export function bestOf<T>(items: Iterable<T>, scoreOf: (item: T) => number): T | undefined {
  let best: T | undefined;
  let bestScore = -Infinity;
  for (const item of items) {
    const score = scoreOf(item);
    if (score > bestScore) [best, bestScore] = [item, score];
  }
  return best;
}

export function addTo<T, Key>(groups: Map<Key, T[]>, key: Key, item: T): void {
  const group = groups.get(key);
  if (group) group.push(item);
  else groups.set(key, [item]);
}

/** For look-ups that the hand-written data promises to succeed: a miss names the slip and stops the maker. */
export function required<T>(value: T | undefined, what: string): T {
  if (value === undefined) throw new Error(`Cannot find ${what}`);
  return value;
}
