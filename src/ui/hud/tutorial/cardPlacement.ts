import { clamp } from '@/app/clamp';
import { sizeUnitPx } from '@/app/device/device';
import type { WindowPosition } from '../../widgets/layout/draggableWindow';

interface Size {
  width: number;
  height: number;
}

/** Shares of the screen's height. */
const FIRST_TOP = 0.16;
const MARGIN = 0.02;
/** What the clock takes of a phone in landscape, and with the figures of an upright screen. */
const CLOCK = { share: 0.185, units: 14.5 };

/** A small screen has no room to spare, so there the card hangs by its right edge and grows to the left. */
export interface CardAnchor {
  right: number;
  top: number;
  /** How far the player has pushed it over the bottom margin. */
  offscreenBottom: number;
}

/** Right of the middle, where the lessons happen, and left of the news. */
export function firstPosition(screen: Size): WindowPosition {
  return { top: FIRST_TOP * screen.height, left: 0.85 * screen.width - 45 * sizeUnitPx() };
}

export function firstAnchor(screen: Size): CardAnchor {
  const top = Math.max(CLOCK.share * screen.height, CLOCK.units * sizeUnitPx());
  return { right: screen.width, top, offscreenBottom: 0 };
}

export function anchorAt({ top, left }: WindowPosition, card: Size, screen: Size): CardAnchor {
  const offscreenBottom = Math.max(0, top + card.height - (1 - MARGIN) * screen.height);
  return { right: left + card.width, top, offscreenBottom };
}

/** Half of the card stays on the screen, and its header always does. */
export function positionFrom(anchor: CardAnchor, card: Size, screen: Size): WindowPosition {
  const margin = MARGIN * screen.height;
  const lowest = screen.height - Math.max(card.height + margin - anchor.offscreenBottom, card.height / 2);
  return {
    left: clamp(anchor.right - card.width, -card.width / 2, screen.width - card.width / 2),
    top: Math.max(margin, Math.min(anchor.top, lowest)),
  };
}
