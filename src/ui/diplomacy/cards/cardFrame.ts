// What the proposal cards and the story cards have in common.
import { globalEvents } from '@/app/bus/bus';
import { listenOnBus, repeatEvery } from '@/app/components/componentHooks';
import { store } from '@/app/store/store';
import type { WindowPosition } from '../../widgets/layout/draggableWindow';
import { type CardUrgency, cardUrgency } from './cardTable';
import {
  requestSpeedControl,
  requestSpeedControlOnceRunning,
  resetSpeedControl,
  type SpeedControlMode,
} from './notificationSpeedControl';

const PROGRESS_INTERVAL_MS = 100;
const CASCADE_PX = { left: 10, top: 40 };
/** A script can send a thousand at once, and they would stop the page. */
const MAX_OPEN_NOTICES = 20;

/** A card lingers a moment with its bar empty. */
export const EXPIRY_RATIO = 1.05;

/** Shares of the window's width. */
export const cardColumns = { CENTRE: 0.5, RIGHT: 0.8 } as const;

/** The centre of a new card, set off from those already open in its column. */
export function placeCard(column: number, openCount: number): WindowPosition {
  return {
    top: window.innerHeight / 2 + CASCADE_PX.top * openCount,
    left: window.innerWidth * column + CASCADE_PX.left * openCount,
  };
}

/** All but the notices that wait until others have closed. The older of two goes first, unless the later is a blow. */
export function withoutWaiting<Card>(cards: readonly Card[], urgencyOf: (card: Card) => CardUrgency): Card[] {
  const notices = cards.filter((card) => urgencyOf(card) !== cardUrgency.QUESTION);
  if (notices.length <= MAX_OPEN_NOTICES) return [...cards];
  const byUrgency = notices.toSorted((a, b) => urgencyOf(b) - urgencyOf(a));
  const waiting = new Set(byUrgency.slice(MAX_OPEN_NOTICES));
  return cards.filter((card) => !waiting.has(card));
}

/** A silent card is one that came back with a saved game. */
export function holdSpeed(key: string | number, mode: SpeedControlMode, isSilent = false): void {
  (isSilent ? requestSpeedControlOnceRunning : requestSpeedControl)(key, mode, store, globalEvents);
}

/** Call it in the `created` of a stack of cards. */
export function runCardStack(updateProgress: () => void): void {
  listenOnBus({ 'notification-speed-control-reset': () => resetSpeedControl(store) });
  repeatEvery(PROGRESS_INTERVAL_MS, updateProgress);
}
