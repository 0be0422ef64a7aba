/*
 * Shows as error toasts what the previous page left behind for this one. showReloadNotices asks
 * for the possible notes in a fixed order, from a crash while loading to a disconnect, and each
 * one found gets its own toast, so several can appear together.
 */
import { showErrorToast } from '@/app/components/toasts';
import { takeKeptAcrossReload } from '@/app/page/reload';
import type { StringTable } from '@/localisation/StringTable';
import { takeDisconnectNotification } from '@/server/disconnectNotices';

export function notifySteamJoinFailed(strings: StringTable): void {
  showErrorToast(strings.steamJoinFailedTitle, strings.steamJoinFailedText, 6000);
}

function showLoadCrashNotificationIfNeeded(strings: StringTable): void {
  const crash = takeKeptAcrossReload('loadGameCrashError');
  if (crash) showErrorToast(strings.saveMenuLoadCrashedTitle, strings.saveMenuLoadCrashedMsg + crash, 20_000);
}

function showDisconnectNotificationIfNeeded(strings: StringTable): void {
  const disconnect = takeDisconnectNotification();
  if (disconnect) showErrorToast(strings[disconnect.titleKey], strings[disconnect.textKey]);
}

/** Tells the player, once, what ended the game on the page before this one. */
export function showReloadNotices(strings: StringTable): void {
  showLoadCrashNotificationIfNeeded(strings);
  // Here the mere presence of a note counts, so even an empty string raises the toast, while the
  // crash text above must not be empty.
  if (takeKeptAcrossReload('joinFailed') !== null) notifySteamJoinFailed(strings);
  if (takeKeptAcrossReload('startOutdated') !== null)
    showErrorToast(strings.gameStartFailedTitle, strings.gameStartOutdatedMsg);
  showDisconnectNotificationIfNeeded(strings);
}
