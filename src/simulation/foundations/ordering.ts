// Scores may be infinite, where a difference is not a number, so these compare. Equals keep their order.

interface Scored<T> {
  item: T;
  score: number;
}

export function highestFirst<T>(items: Iterable<T>, scoreOf: (item: T) => number): T[] {
  return Array.from(items, (item) => ({ item, score: scoreOf(item) }))
    .sort((a, b) => (a.score < b.score ? 1 : a.score > b.score ? -1 : 0))
    .map(({ item }) => item);
}

/** The first `count` of `highestFirst`, without sorting the rest: for a few out of very many. */
export function takeHighest<T>(items: Iterable<T>, count: number, scoreOf: (item: T) => number): T[] {
  return takeHighestWithScores(items, count, scoreOf).map(({ item }) => item);
}

export function takeHighestWithScores<T>(items: Iterable<T>, count: number, scoreOf: (item: T) => number): Scored<T>[] {
  const best: Scored<T>[] = [];
  for (const item of items) {
    const score = scoreOf(item);
    let place = best.length;
    while (place > 0 && best[place - 1]!.score < score) place--;
    if (place >= count) continue;
    best.splice(place, 0, { item, score });
    if (best.length > count) best.pop();
  }
  return best;
}

export function lowestFirst<T>(items: Iterable<T>, scoreOf: (item: T) => number): T[] {
  return highestFirst(items, (item) => -scoreOf(item));
}

/** The first of the highest; none unless it scores more than `floor`. */
export function findHighest<T>(items: Iterable<T>, scoreOf: (item: T) => number, floor = -Infinity): T | undefined {
  let best: T | undefined;
  let bestScore = floor;
  for (const item of items) {
    const score = scoreOf(item);
    if (!(score > bestScore)) continue;
    best = item;
    bestScore = score;
  }
  return best;
}

/** For lists whose order is not the same on every participant, or is not meant to matter. */
export function findHighestThenLowestId<T extends { id: number }>(
  items: Iterable<T>,
  scoreOf: (item: T) => number,
): T | undefined {
  let best: T | undefined;
  let bestScore = -Infinity;
  for (const item of items) {
    const score = scoreOf(item);
    if (!(score > bestScore || (best && score === bestScore && item.id < best.id))) continue;
    best = item;
    bestScore = score;
  }
  return best;
}
