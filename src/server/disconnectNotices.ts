// Some closes end the game with a notice on the main menu. The page reloads in between, so the code waits in the tab.
import { DisconnectCode } from './protocol/closeCodes';

const STORAGE_KEY = 'disconnectNotification';

const notice = <Stem extends string>(stem: Stem) =>
  ({ titleKey: `disconnect${stem}Title`, textKey: `disconnect${stem}Text` }) as const;

const noticeStems = [
  [DisconnectCode.INVALID_LOGIN, 'InvalidLogin'],
  [DisconnectCode.ALREADY_IN_GAME, 'AlreadyInGame'],
  [DisconnectCode.RELAY_ALREADY_IN_GAME, 'AlreadyInGame'],
  [DisconnectCode.TIMED_OUT, 'TimedOut'],
  [DisconnectCode.RELAY_TIMED_OUT, 'TimedOut'],
  [DisconnectCode.VERSION_MISMATCH, 'VersionMismatch'],
  [DisconnectCode.KICKED, 'Kicked'],
  [DisconnectCode.MODS_NOT_ALLOWED, 'ModsNotAllowed'],
  [DisconnectCode.DIFFERENT_MODS, 'DifferentMods'],
] as const;

const stemOf = (code: number) => noticeStems.find(([known]) => known === code)?.[1];

/** Whether the code has a notice. */
export function storeDisconnectNotification(code: number): boolean {
  if (!stemOf(code)) return false;
  try {
    sessionStorage.setItem(STORAGE_KEY, String(code));
  } catch {
    // The player still gets back to the menu, only without the notice.
  }
  return true;
}

/** The text keys of the waiting notice, once. */
export function takeDisconnectNotification() {
  try {
    const stem = stemOf(Number(sessionStorage.getItem(STORAGE_KEY)));
    sessionStorage.removeItem(STORAGE_KEY);
    return stem ? notice(stem) : null;
  } catch {
    return null;
  }
}
