// Shares out the screen among the open cards, so that none hides another.
import { keepInside } from '@/app/clamp';

export interface Size {
  width: number;
  height: number;
}

export interface Box extends Size {
  left: number;
  top: number;
}

/** A card at the place where it would like to be. */
export interface CardWish extends Box {
  headingHeight: number;
  /** It is on the screen already, and a newcomer does not push it away. */
  isSettled: boolean;
}

/** A folded card shows only its heading. */
export interface CardPlace extends Box {
  isFolded: boolean;
}

const GAP_PX = 4;

const overlap = (a: Box, b: Box) =>
  a.left < b.left + b.width && b.left < a.left + a.width && a.top < b.top + b.height && b.top < a.top + a.height;

function nearestFreePlace(wish: CardPlace, taken: Box[], screen: Size): CardPlace | undefined {
  const { width, height } = wish;
  const lefts = [wish.left, ...taken.flatMap((box) => [box.left - GAP_PX - width, box.left + box.width + GAP_PX])];
  const tops = [wish.top, ...taken.flatMap((box) => [box.top - GAP_PX - height, box.top + box.height + GAP_PX])];
  const distance = ({ left, top }: Box) => Math.hypot(left - wish.left, top - wish.top);
  let nearest: CardPlace | undefined;
  for (const left of new Set(lefts.map((start) => keepInside(start, width, screen.width)))) {
    for (const top of new Set(tops.map((start) => keepInside(start, height, screen.height)))) {
      const place = { ...wish, left, top };
      if (nearest && distance(place) >= distance(nearest)) continue;
      if (!taken.some((box) => overlap(box, place))) nearest = place;
    }
  }
  return nearest;
}

function folding({ left, top, width, height, headingHeight }: CardWish, isFolded: boolean): CardPlace {
  return { left, top, width, height: isFolded ? headingHeight : height, isFolded };
}

/** With the first `openCount` cards open and the others folded. Undefined when one of them finds no room. */
function placeAll(cards: CardWish[], openCount: number, obstacles: Box[], screen: Size): CardPlace[] | undefined {
  const places = cards.map((card, index) => folding(card, index >= openCount));
  const turns = [...places.entries()].sort(([a], [b]) => Number(cards[b]?.isSettled) - Number(cards[a]?.isSettled));
  const taken = [...obstacles];
  for (const [index, wish] of turns) {
    const place = nearestFreePlace(wish, taken, screen);
    if (!place) return undefined;
    places[index] = place;
    taken.push(place);
  }
  return places;
}

/**
 * A place for each card; those that come first are the last to be folded. `obstacleChoices` lists what to keep clear
 * of, from the most to the least that will do.
 */
export function layOutCards(cards: CardWish[], obstacleChoices: Box[][], screen: Size): CardPlace[] {
  const packed = cards.map((card) => ({ ...card, left: 0, top: screen.height, isSettled: false }));
  for (const obstacles of obstacleChoices) {
    for (let openCount = cards.length; openCount > 0; openCount--) {
      const places = placeAll(cards, openCount, obstacles, screen) ?? placeAll(packed, openCount, obstacles, screen);
      if (places) return places;
    }
  }
  return layOutFlood(cards, screen);
}

/** Not even the headings fit: the last cards wait below the screen until others have gone. */
function layOutFlood(cards: CardWish[], screen: Size): CardPlace[] {
  const places: CardPlace[] = [];
  for (const [index, card] of cards.entries()) {
    const wish = { ...folding(card, index > 0), left: 0, top: screen.height };
    places.push(nearestFreePlace(wish, places, screen) ?? wish);
  }
  return places;
}
