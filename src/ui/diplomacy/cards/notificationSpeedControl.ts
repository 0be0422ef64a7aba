// Open cards slow a single-player game down, so that there is time to read them.
import type { EventBus } from '@/app/bus/bus';
import type { Store } from '@/app/store/store';
import { gameConfig } from '@/simulation/config/gameConfig';

export const SpeedControlMode = { PAUSE: 'pause', SLOW_DOWN: 'slowdown', NONE: 'none' } as const;
export type SpeedControlMode = (typeof SpeedControlMode)[keyof typeof SpeedControlMode];

/** Proposal cards have texts as keys and story cards numbers, so the two never clash. */
type CardKey = string | number;

const holds = new Map<CardKey, SpeedControlMode>();
/** Requests that wait for the game to run, each with the function that withdraws it. */
const waitingRequests = new Map<CardKey, () => void>();
/** Set while there are holds. */
let stopGuardingSpeed: (() => void) | null = null;

/** The player's own speed, or as much of it as the open cards allow. */
export function getSpeedToResume(store: Store): number {
  const ownSpeed = store.state.speedBeforePause || 1;
  return holds.size > 0 ? Math.min(ownSpeed, gameConfig.notificationSlowdownMaxSpeed) : ownSpeed;
}

function askForSpeed(speed: number, store: Store, bus: EventBus): void {
  if (!store.state.pausedByMenu) bus.$emit('click-game-speed-change', speed);
}

function applyHolds(store: Store, bus: EventBus): void {
  const { gameSpeed } = store.state;
  const maxSpeed = gameConfig.notificationSlowdownMaxSpeed;
  if ([...holds.values()].includes(SpeedControlMode.PAUSE)) {
    if (gameSpeed !== 0) askForSpeed(0, store, bus);
  } else if (gameSpeed === 0) askForSpeed(getSpeedToResume(store), store, bus);
  else if (gameSpeed > maxSpeed) askForSpeed(maxSpeed, store, bus);
}

/** An answer can bring on the next card before the speed that its own card gave back has arrived. */
function guardSpeed(store: Store, bus: EventBus): void {
  stopGuardingSpeed ??= store.watch(
    ({ gameSpeed }) => gameSpeed > gameConfig.notificationSlowdownMaxSpeed,
    (isTooFast) => isTooFast && applyHolds(store, bus),
  );
}

function endHolds(store: Store): void {
  holds.clear();
  stopGuardingSpeed?.();
  stopGuardingSpeed = null;
  store.commit('notificationSpeedControlActive', false);
}

/** A slow-down also sets a paused game going. */
export function requestSpeedControl(key: CardKey, mode: SpeedControlMode, store: Store, bus: EventBus): void {
  if (!store.getters.isSingleplayer || mode === SpeedControlMode.NONE) return;
  holds.set(key, mode);
  store.commit('notificationSpeedControlActive', true);
  applyHolds(store, bus);
  guardSpeed(store, bus);
}

/** For a card that comes back with a saved game, which must not start by itself. */
export function requestSpeedControlOnceRunning(
  key: CardKey,
  mode: SpeedControlMode,
  store: Store,
  bus: EventBus,
): void {
  withdrawWaitingRequest(key);
  const request = () => requestSpeedControl(key, mode, store, bus);
  if (store.state.gameSpeed > 0) {
    request();
    return;
  }
  // After the other watchers, so that the speed has been noted as the player's own.
  const withdraw = store.watch(({ gameSpeed }) => gameSpeed, request, { once: true, flush: 'post' });
  waitingRequests.set(key, withdraw);
}

function withdrawWaitingRequest(key: CardKey): void {
  waitingRequests.get(key)?.();
  waitingRequests.delete(key);
}

export function releaseSpeedControl(key: CardKey, store: Store, bus: EventBus): void {
  withdrawWaitingRequest(key);
  if (!holds.delete(key)) return;
  if (holds.size > 0) {
    applyHolds(store, bus);
    return;
  }
  askForSpeed(getSpeedToResume(store), store, bus);
  endHolds(store);
}

/** The player has changed the speed by hand, which ends every hold. */
export function resetSpeedControl(store: Store): void {
  const { gameSpeed, notificationSpeedControlActive } = store.state;
  if (holds.size === 0 && !notificationSpeedControlActive) return;
  if (gameSpeed > 0) store.commit('speedBeforePause', gameSpeed);
  endHolds(store);
}
