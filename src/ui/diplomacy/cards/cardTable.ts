// The cards that are open, of whatever kind, and the panel that they keep clear of.
import { type Ref, watch } from 'vue';
import { type Box, type CardPlace, type CardWish, layOutCards } from './cardLayout';

export interface TableCard {
  /** A card that waits for an answer stays open longer than news does. */
  asks: boolean;
  /** Null while the card is not drawn. */
  measure(): CardWish | null;
  /** The player has put it where it is. */
  isPinned(): boolean;
  take(place: CardPlace): void;
}

let cards: TableCard[] = [];
let raised: TableCard | null = null;
let panel: HTMLElement | null = null;

const rankOf = (card: TableCard) => (card === raised ? 2 : Number(card.asks));

export function arrangeCards(): void {
  const drawn = cards
    .toSorted((a, b) => rankOf(b) - rankOf(a))
    .flatMap((card) => {
      const wish = card.measure();
      return wish ? [{ card, wish }] : [];
    });
  const loose = drawn.filter(({ card }) => !card.isPinned());
  const pinned: Box[] = drawn.filter(({ card }) => card.isPinned()).map(({ wish }) => wish);
  const spared = [panel, panel?.querySelector('h2')].flatMap((part) => (part ? [part.getBoundingClientRect()] : []));
  const places = layOutCards(
    loose.map(({ wish }) => wish),
    [...spared.map((box) => [...pinned, box]), pinned, []],
    { width: window.innerWidth, height: window.innerHeight },
  );
  for (const [index, place] of places.entries()) loose[index]?.card.take(place);
}

export function addCard(card: TableCard): void {
  cards.push(card);
  arrangeCards();
}

export function removeCard(card: TableCard): void {
  cards = cards.filter((other) => other !== card);
  if (raised === card) raised = null;
  arrangeCards();
}

/** Opens a folded card, if need be at the cost of another. */
export function raiseCard(card: TableCard): void {
  raised = card;
  arrangeCards();
}

/** While the element exists the cards leave it free, or at the least its heading. Call it in `setup`. */
export function keepCardsClearOf(element: Readonly<Ref<HTMLElement | null>>): void {
  watch(element, (shown, _before, onCleanup) => {
    if (!shown) return;
    panel = shown;
    const observer = new ResizeObserver(arrangeCards);
    observer.observe(shown);
    onCleanup(() => {
      observer.disconnect();
      panel = null;
      arrangeCards();
    });
  });
}
