import { notify } from '@kyvg/vue3-notification';
import { takeKeptAcrossReload } from '@/app/reload';
import type { StringTable } from '@/localisation/StringTable';
import { takeDisconnectNotification } from '@/server/disconnectNotices';

/** Tells the player, once, what ended the game on the page before this one. */
export function showReloadNotices(strings: StringTable): void {
  const crash = takeKeptAcrossReload('loadGameCrashError');
  if (crash) {
    const text = strings.saveMenuLoadCrashedMsg + crash;
    notify({ type: 'error', title: strings.saveMenuLoadCrashedTitle, text, duration: 20_000 });
  }
  const disconnect = takeDisconnectNotification();
  if (disconnect) {
    notify({ type: 'error', title: strings[disconnect.titleKey], text: strings[disconnect.textKey], duration: 10_000 });
  }
}
