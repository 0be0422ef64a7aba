import { notify } from '@kyvg/vue3-notification';
import { takeKeptAcrossReload } from '@/app/reload';
import type { StringTable } from '@/localisation/StringTable';
import { takeDisconnectNotification } from '@/server/disconnectNotices';

export function showJoinFailed(strings: StringTable): void {
  notify({ type: 'error', title: strings.steamJoinFailedTitle, text: strings.steamJoinFailedText, duration: 6000 });
}

/** Tells the player, once, what ended the game on the page before this one. */
export function showReloadNotices(strings: StringTable): void {
  const crash = takeKeptAcrossReload('loadGameCrashError');
  if (crash) {
    const text = strings.saveMenuLoadCrashedMsg + crash;
    notify({ type: 'error', title: strings.saveMenuLoadCrashedTitle, text, duration: 20_000 });
  }
  if (takeKeptAcrossReload('joinFailed') !== null) showJoinFailed(strings);
  const disconnect = takeDisconnectNotification();
  if (disconnect) {
    notify({ type: 'error', title: strings[disconnect.titleKey], text: strings[disconnect.textKey], duration: 10_000 });
  }
}
