/*
 * Shows an error notification, for ten seconds unless told otherwise.
 */
import { notify } from '@kyvg/vue3-notification';

export function showErrorToast(title: string, text: string, durationMs = 10_000): void {
  notify({ type: 'error', title, text, duration: durationMs });
}
