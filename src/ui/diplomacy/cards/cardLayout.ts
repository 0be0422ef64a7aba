// Shares out the screen among the open cards, so that none hides another, nor what the player needs.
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
  /** Other cards only tell something: they stay out of the middle, and all but the first are folded. */
  isUrgent: boolean;
  /** The player wants to read it. */
  isRaised: boolean;
}

/** A folded card shows only its heading. */
export interface CardPlace extends Box {
  isFolded: boolean;
}

/** What a card may cover only if it finds no other place: a panel, if it is urgent; controls, if it is raised. */
export const hold = { PANEL: 0, CONTROLS: 1, FRAME: 2 } as const;
type Hold = (typeof hold)[keyof typeof hold];

export interface Obstacle extends Box {
  hold: Hold;
}

const GAP_PX = 4;
/** The rest waits below the screen. */
const MAX_SHOWN_NEWS = 4;

const overlap = (a: Box, b: Box) =>
  a.left < b.left + b.width && b.left < a.left + a.width && a.top < b.top + b.height && b.top < a.top + a.height;

/** Where a box may start along one side: at its wish or beside another, the nearest first. */
function startsNear(wish: number, size: number, room: number, taken: [start: number, size: number][]): number[] {
  const beside = taken.flatMap(([start, width]) => [start - GAP_PX - size, start + width + GAP_PX]);
  const starts = new Set([wish, ...beside].map((start) => keepInside(start, size, room)));
  return [...starts].sort((a, b) => Math.abs(a - wish) - Math.abs(b - wish));
}

function nearestFreePlace(wish: CardPlace, taken: Box[], screen: Size): CardPlace | undefined {
  const lefts = startsNear(
    wish.left,
    wish.width,
    screen.width,
    taken.map((box) => [box.left, box.width]),
  );
  const tops = startsNear(
    wish.top,
    wish.height,
    screen.height,
    taken.map((box) => [box.top, box.height]),
  );
  const place = { ...wish };
  let nearest: CardPlace | undefined;
  let shortest = Number.POSITIVE_INFINITY;
  for (place.left of lefts) {
    for (place.top of tops) {
      const distance = Math.hypot(place.left - wish.left, place.top - wish.top);
      if (distance >= shortest) break;
      if (taken.some((box) => overlap(box, place))) continue;
      nearest = { ...place };
      shortest = distance;
    }
  }
  return nearest;
}

function folding({ left, top, width, height, headingHeight }: CardWish, isFolded: boolean): CardPlace {
  return { left, top, width, height: isFolded ? headingHeight : height, isFolded };
}

/** What this card must leave free, now that what has less of a hold may be covered. */
function obstaclesOf({ isRaised }: CardWish, obstacles: Obstacle[], covering: Hold): Obstacle[] {
  const least = isRaised ? covering : Math.min(covering, hold.CONTROLS);
  return obstacles.filter((obstacle) => obstacle.hold >= least);
}

/** With the first `openCount` cards open and the others folded. Undefined when one of them finds no room. */
function placeAll(
  cards: CardWish[],
  openCount: number,
  obstacles: Obstacle[],
  covering: Hold,
  screen: Size,
): CardPlace[] | undefined {
  const places = cards.map((card, index) => folding(card, index >= openCount));
  const turns = [...cards.entries()].sort(([, a], [, b]) => Number(b.isSettled) - Number(a.isSettled));
  const taken: Box[] = [];
  for (const [index, card] of turns) {
    const wish = folding(card, index >= openCount);
    const place = nearestFreePlace(wish, [...obstaclesOf(card, obstacles, covering), ...taken], screen);
    if (!place) return undefined;
    places[index] = place;
    taken.push(place);
  }
  return places;
}

function layOutUrgent(cards: CardWish[], obstacles: Obstacle[], screen: Size): CardPlace[] {
  const packed = cards.map((card) => ({ ...card, left: 0, top: screen.height, isSettled: false }));
  const attempt = (openCount: number, covering: Hold) =>
    placeAll(cards, openCount, obstacles, covering, screen) ?? placeAll(packed, openCount, obstacles, covering, screen);
  for (const covering of Object.values(hold)) {
    for (let openCount = cards.length; openCount > 0; openCount--) {
      const places = attempt(openCount, covering);
      if (places) return places;
    }
  }
  return foldAll(cards, obstacles, screen);
}

const waitingPlace = (card: CardWish, screen: Size) => ({ ...folding(card, true), top: screen.height });

/** All but a raised card, which opens whatever it covers. Headings without room wait below the screen. */
function foldAll(cards: CardWish[], obstacles: Obstacle[], screen: Size): CardPlace[] {
  const places: CardPlace[] = [];
  for (const card of cards) {
    const taken = card.isRaised ? places : [...obstaclesOf(card, obstacles, hold.CONTROLS), ...places];
    places.push(nearestFreePlace(folding(card, !card.isRaised), taken, screen) ?? waitingPlace(card, screen));
  }
  return places;
}

/** The middle third of the screen: of its width, or of its height where a card fills more than the third beside it. */
function middleOf({ width, height }: Size, card: Box): Box {
  if (card.width <= width / 3) return { left: width / 3, top: 0, width: width / 3, height };
  return { left: 0, top: height / 3, width, height: height / 3 };
}

function layOutNews(cards: CardWish[], obstacles: Obstacle[], taken: Box[], screen: Size): CardPlace[] {
  const places: CardPlace[] = [];
  for (const [index, card] of cards.entries()) {
    const find = (isFolded: boolean, covering: Hold = hold.PANEL) => {
      const inTheWay = [...obstaclesOf(card, obstacles, covering), middleOf(screen, card), ...taken, ...places];
      return nearestFreePlace(folding(card, isFolded), inTheWay, screen);
    };
    const first = index === 0 ? (find(false) ?? find(true) ?? find(true, hold.CONTROLS)) : undefined;
    const place = first ?? (index < MAX_SHOWN_NEWS ? find(true) : undefined);
    places.push(place ?? waitingPlace(card, screen));
  }
  return places;
}

/** A place for each card. The urgent ones come first in the list, and whatever comes first is the last to be folded. */
export function layOutCards(cards: CardWish[], obstacles: Obstacle[], screen: Size): CardPlace[] {
  const urgentPlaces = layOutUrgent(
    cards.filter(({ isUrgent }) => isUrgent),
    obstacles,
    screen,
  );
  const news = cards.filter(({ isUrgent }) => !isUrgent);
  return [...urgentPlaces, ...layOutNews(news, obstacles, urgentPlaces, screen)];
}
