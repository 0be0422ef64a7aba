// How loudly each kind of message makes itself known.
import type { EffectName } from '@/app/assets/soundNames';
import { type ActionName, type ActionType, actionTypes } from '@/simulation/orders/actions';
import { SpeedControlMode } from './notificationSpeedControl';

/**
 * The set admits undefined, so that a message without a type can be looked up and is found in
 * none.
 */
const kinds = (...names: ActionName[]) => new Set<ActionType | undefined>(names.map((name) => actionTypes[name]));

const HOSTILITIES = kinds('DECLARE_WAR', 'EXIT_ALLIANCE');
const CALLS_TO_ARMS = kinds('DEFEND_ALLY', 'DEFEND_GUARANTEED_COUNTRY');
const WEIGHTY_OFFERS = kinds(
  'OFFER_ALLIANCE',
  'OFFER_PEACE',
  'OFFER_END_EMBARGO',
  'SEND_VOLUNTEERS',
  'TRANSFER_PROVINCES',
);
/**
 * These change the sound but not the speed.
 */
const ALARMS = kinds('GUARANTEE', 'STOP_GUARANTEE', 'DECLARE_EMBARGO', 'CASUS_BELLI_COMPLETED');

/** The player is attacked, or is left alone by somebody. */
export function isBlow(type: ActionType | undefined, isAccepted?: boolean): boolean {
  // A call to arms without an answer counts as refused, because a missing `isAccepted` is falsy.
  return HOSTILITIES.has(type) || (CALLS_TO_ARMS.has(type) && !isAccepted);
}

export function speedModeForActionType(
  type: ActionType | undefined,
  requiresAction: boolean,
  isAccepted?: boolean,
): SpeedControlMode {
  // A weighty offer slows the game while it waits for the player. The news of how another country
  // answered one, with `requiresAction` false, does not.
  const slows = isBlow(type, isAccepted) || (requiresAction && WEIGHTY_OFFERS.has(type));
  return slows ? SpeedControlMode.SLOW_DOWN : SpeedControlMode.NONE;
}

export function soundOfNews(type: ActionType | undefined): EffectName {
  return HOSTILITIES.has(type) || ALARMS.has(type) ? 'notificationAlertImportant' : 'notificationPaper';
}
