// The cards that are open, of whatever kind, and what they keep clear of.
import { type CardPlace, type CardWish, hold, layOutCards, type Obstacle } from './cardLayout';

/** Panels open, grow and are dragged at any time. */
export const ARRANGE_INTERVAL_MS = 250;

const OBSTACLES = [
  [hold.FRAME, '.top_resources_bar, .historical_time_container, .corner_button, .army_button, .attack_mode_row'],
  [
    hold.CONTROLS,
    `.tech_menu, .tech_reroll, .build_tab_button, .unit_controls_panel, .build_menu:not([inert]),
    .diplomacy_container_wrapper, .diplomacy_side_panel, .side_panel_exit, .battle_info_wrapper`,
  ],
  [
    hold.PANEL,
    `.news_wrapper, .build_queue, .selected_units_panel, .touch_select_button, .tutorial_popup,
    .chatbox.visible`,
  ],
] as const;

/** A card that waits for an answer stays open longest, and mere news the least. */
export const cardUrgency = { NEWS: 0, BLOW: 1, QUESTION: 2 } as const;
export type CardUrgency = (typeof cardUrgency)[keyof typeof cardUrgency];

export interface TableCard {
  urgency: CardUrgency;
  /** Null while the card is not drawn. */
  measure(): Omit<CardWish, 'isUrgent' | 'isRaised'> | null;
  /** The player has put it where it is, or is about to press it. */
  isPinned(): boolean;
  take(place: CardPlace): void;
}

let cards: TableCard[] = [];
let raised: TableCard | null = null;
let interval: number | undefined;
/** Spares the search while nothing on the screen has changed. */
let lastQuestion = '';

const rankOf = (card: TableCard) => (card === raised ? cardUrgency.QUESTION + 1 : card.urgency);

/** What a phone's camera and its bar for gestures take of the screen. */
function findCutOuts(): Obstacle[] {
  const frame = document.querySelector('.interface_root')?.getBoundingClientRect();
  if (!frame) return [];
  const { innerWidth: width, innerHeight: height } = window;
  const strips = [
    { left: 0, top: 0, width, height: frame.top },
    { left: 0, top: frame.bottom, width, height: height - frame.bottom },
    { left: 0, top: 0, width: frame.left, height },
    { left: frame.right, top: 0, width: width - frame.right, height },
  ];
  return strips.filter((strip) => strip.width > 0 && strip.height > 0).map((strip) => ({ ...strip, hold: hold.FRAME }));
}

function findObstacles(): Obstacle[] {
  return OBSTACLES.flatMap(([strength, selector]) =>
    [...document.querySelectorAll(selector)].map((element) => {
      const { left, top, width, height } = element.getBoundingClientRect();
      return { left, top, width, height, hold: strength };
    }),
  );
}

export function arrangeCards(): void {
  const drawn = cards
    .toSorted((a, b) => rankOf(b) - rankOf(a))
    .flatMap((card) => {
      const box = card.measure();
      const rank = rankOf(card);
      return box ? [{ card, wish: { ...box, isUrgent: rank > cardUrgency.NEWS, isRaised: card === raised } }] : [];
    });
  const loose = drawn.filter(({ card }) => !card.isPinned());
  const pinned = drawn.filter(({ card }) => card.isPinned()).map(({ wish }) => ({ ...wish, hold: hold.FRAME }));
  const screen = { width: window.innerWidth, height: window.innerHeight };
  const wishes = loose.map(({ wish }) => wish);
  const obstacles = [...findObstacles(), ...findCutOuts(), ...pinned];
  const question = JSON.stringify([wishes, obstacles, screen]);
  if (question === lastQuestion) return;
  lastQuestion = question;
  const places = layOutCards(wishes, obstacles, screen);
  for (const [index, place] of places.entries()) loose[index]?.card.take(place);
}

export function addCard(card: TableCard): void {
  cards.push(card);
  interval ??= window.setInterval(arrangeCards, ARRANGE_INTERVAL_MS);
  arrangeCards();
}

export function removeCard(card: TableCard): void {
  cards = cards.filter((other) => other !== card);
  if (raised === card) raised = null;
  arrangeCards();
  if (cards.length > 0) return;
  window.clearInterval(interval);
  interval = undefined;
}

/** Opens a folded card, if need be at the cost of another. */
export function raiseCard(card: TableCard): void {
  raised = card;
  arrangeCards();
}
