import { groupBy } from '@/simulation/foundations/collections';
import { apportion } from '../../units/apportion';

interface Post<Member, Place> {
  place: Place;
  units: Member[];
  quota: number;
  /** How many more of the type that is being dealt it takes. */
  openForType: number;
}

/** The units that do not divide evenly stand at equal gaps along the chain. */
function quotasFor(unitCount: number, placeCount: number): number[] {
  const extras = unitCount % placeCount;
  const gap = Math.floor(placeCount / extras);
  const getsExtra = (place: number) => extras > 0 && place % gap === 0 && place / gap < extras;
  return Array.from(
    { length: placeCount },
    (_, place) => Math.floor(unitCount / placeCount) + Number(getsExtra(place)),
  );
}

/**
 * Deals units out along a chain of places: evenly in number, every type over the whole chain, and within that each
 * unit to the nearest place. The result has the units of each place, in the chain's order.
 */
export function spreadUnits<Member extends { type: string }, Place>(
  units: readonly Member[],
  chain: readonly Place[],
  distance: (unit: Member, place: Place) => number,
): { place: Place; units: Member[] }[] {
  const quotas = quotasFor(units.length, chain.length);
  const posts = chain.map(
    (place, index): Post<Member, Place> => ({ place, units: [], quota: quotas[index]!, openForType: 0 }),
  );
  const mostNumerousFirst = [...groupBy(units, (unit) => unit.type).values()].sort((a, b) => b.length - a.length);

  for (const alike of mostNumerousFirst) {
    const vacancies = posts.map((post) => post.quota - post.units.length);
    for (const [index, share] of apportion(alike.length, vacancies).entries()) posts[index]!.openForType = share;
    const marches = alike.flatMap((unit) => posts.map((post) => ({ unit, post, length: distance(unit, post.place) })));
    const waiting = new Set(alike);
    for (const { unit, post } of marches.sort((a, b) => a.length - b.length)) {
      if (post.openForType === 0 || !waiting.delete(unit)) continue;
      post.openForType--;
      post.units.push(unit);
    }
  }
  return posts.map(({ place, units }) => ({ place, units }));
}
