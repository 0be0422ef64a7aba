import type { Lesson } from '@/app/snapshots/tutorial';
import type { InputManager } from '../input/InputManager';
import { clips } from './TutorialStep';

/** A player who runs into the same thing this often within this time has forgotten its hint. */
const REMINDER = { triggers: 5, withinMs: 40_000 };

export const ONE_TIME_HINTS = {
  landingCraft: { id: 'hint_landingCraft', isOneTimeHint: true, ...clips('navalInvasion', null) },
  volunteers: { id: 'hint_volunteers', isOneTimeHint: true },
} satisfies Record<string, Lesson>;

/** What the tutorial leaves out is explained on its card when the player first meets it. */
export class OneTimeHints {
  fireOneTimeHint(this: InputManager, hint: Lesson): void {
    const { $store } = this.game;
    if ($store.state.tutorialStep) return;
    if ($store.state.oneTimeHintsSeen.includes(hint.id) && !isReminderDue(this.hintTriggerTimes, hint.id)) return;
    $store.commit('tutorialStep', hint);
    $store.commit('markOneTimeHintSeen', hint.id);
  }
}

/** Counts this trigger. */
function isReminderDue(triggerTimes: Map<string, number[]>, hintId: string): boolean {
  const now = Date.now();
  const recent = [...(triggerTimes.get(hintId) ?? []), now].filter((time) => now - time <= REMINDER.withinMs);
  const isDue = recent.length >= REMINDER.triggers;
  triggerTimes.set(hintId, isDue ? [] : recent);
  return isDue;
}
