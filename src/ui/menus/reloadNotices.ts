/*
 * Turns what the previous page left behind into error toasts. Three sources are read in turn, a
 * crash text, a failed join and a disconnect, and none excludes the others, so one start can show
 * several.
 */
import { takeKeptAcrossReload } from '@/app/reload';
import { showErrorToast } from '@/app/toasts';
import type { StringTable } from '@/localisation/StringTable';
import { takeDisconnectNotification } from '@/server/disconnectNotices';

export function showJoinFailed(strings: StringTable): void {
  showErrorToast(strings.steamJoinFailedTitle, strings.steamJoinFailedText, 6000);
}

/** Tells the player, once, what ended the game on the page before this one. */
export function showReloadNotices(strings: StringTable): void {
  const crash = takeKeptAcrossReload('loadGameCrashError');
  if (crash) {
    const text = strings.saveMenuLoadCrashedMsg + crash;
    showErrorToast(strings.saveMenuLoadCrashedTitle, text, 20_000);
  }
  // An empty kept value still counts here, as only null means no failed join; the crash text above
  // must be non-empty.
  if (takeKeptAcrossReload('joinFailed') !== null) showJoinFailed(strings);
  const disconnect = takeDisconnectNotification();
  if (disconnect) {
    showErrorToast(strings[disconnect.titleKey], strings[disconnect.textKey]);
  }
}
