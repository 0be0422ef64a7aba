// An event while it is being written: how it is read from a stored one, when it is complete, and what is stored of it.
import { toRaw } from 'vue';
import { type EditorChoice, type EditorEffect, type EditorEvent, targetCountryIdsOf } from '../EditorEvent';
import { buildConditionData, type ConditionFormEntry, isConditionComplete, loadCondition } from './conditionEntries';
import { isEffectComplete, loadEffect } from './effectRecords';

export interface ChoiceFormEntry {
  label: string;
  /** Absent while its box is empty. */
  aiWeight?: number;
  effects: EditorEffect[];
}

export interface EventFormState {
  name: string;
  broadcast: boolean;
  aiOnly: boolean;
  triggeredOnly: boolean;
  /** At least one slot; empty ones are ignored. */
  targetCountryIds: (number | null)[];
  title: string;
  description: string;
  choices: ChoiceFormEntry[];
  conditions: ConditionFormEntry[];
  effects: EditorEffect[];
}

const DEFAULT_AI_WEIGHT = 50;

/** With no stored choice, a new one. */
export function loadChoice({
  label = '',
  aiWeight = DEFAULT_AI_WEIGHT,
  effects = [],
}: EditorChoice = {}): ChoiceFormEntry {
  return { label, aiWeight, effects: effects.map(loadEffect) };
}

/** With no stored event, an empty form. */
export function loadEventForm(stored: EditorEvent = { id: 0 }): EventFormState {
  const { conditions = [], choices = [], effects = [] } = stored;
  const [firstTarget = null, ...otherTargets] = targetCountryIdsOf(stored);
  return {
    name: stored.name ?? '',
    broadcast: Boolean(stored.broadcast),
    aiOnly: Boolean(stored.aiOnly),
    triggeredOnly: Boolean(stored.triggeredOnly),
    targetCountryIds: isPureNotice({ choices, effects }) ? [firstTarget, ...otherTargets] : [firstTarget],
    title: stored.title ?? '',
    description: stored.description ?? '',
    choices: choices.map((choice) => loadChoice(choice)),
    conditions: conditions.filter(({ type }) => type).map(loadCondition),
    effects: effects.map(loadEffect),
  };
}

/** Only such an event can be shown to several countries. */
export function isPureNotice({ choices, effects }: { choices: unknown[]; effects: unknown[] }): boolean {
  return choices.length === 0 && effects.length === 0;
}

export const selectedTargets = (form: EventFormState) => form.targetCountryIds.filter((id) => id !== null);

export const hasAudience = (form: EventFormState) => form.broadcast || selectedTargets(form).length > 0;

/** A choice is put to one country. */
export const offersChoices = (form: EventFormState) => !form.broadcast && selectedTargets(form).length === 1;

const shownChoices = (form: EventFormState) => (offersChoices(form) ? form.choices : []);

/** An event's own effects run unless a country chooses among others. Notices to several countries have none. */
export const allowsTopLevelEffects = (form: EventFormState) =>
  form.broadcast || (selectedTargets(form).length <= 1 && shownChoices(form).length === 0);

const shownEffects = (form: EventFormState) => (allowsTopLevelEffects(form) ? form.effects : []);

/** What the form hides is not judged. */
export function isEventComplete(form: EventFormState): boolean {
  const effects = shownEffects(form);
  return (
    form.name.trim() !== '' &&
    form.conditions.every(isConditionComplete) &&
    (hasAudience(form) || effects.length > 0) &&
    effects.every(isEffectComplete) &&
    shownChoices(form).every((choice) => choice.label.trim() && choice.effects.every(isEffectComplete))
  );
}

const copyEffect = (effect: EditorEffect) => ({ ...toRaw(effect) });

function buildChoice(
  { label, aiWeight = DEFAULT_AI_WEIGHT, effects }: ChoiceFormEntry,
  labelKey?: string,
): EditorChoice {
  return { ...(labelKey && { labelKey }), label: label.trim(), aiWeight, effects: effects.map(copyEffect) };
}

/** What does not apply, and so is hidden, is left out. The id and the keys of the texts are those of the event that it replaces. */
export function buildEventFromForm(form: EventFormState, replaced: EditorEvent): EditorEvent {
  const { id, titleKey, descriptionKey } = replaced;
  const targets = form.broadcast ? [] : selectedTargets(form);
  const choices = shownChoices(form).map((choice, index) => buildChoice(choice, replaced.choices?.[index]?.labelKey));
  return {
    id,
    name: form.name.trim(),
    ...(titleKey && { titleKey }),
    ...(descriptionKey && { descriptionKey }),
    ...(form.broadcast && { broadcast: true }),
    ...(targets.length > 0 && { targetCountryId: targets[0] }),
    ...(targets.length > 1 && { targetCountryIds: targets }),
    ...(form.aiOnly && { aiOnly: true }),
    ...(form.triggeredOnly && { triggeredOnly: true }),
    conditions: form.conditions.map(buildConditionData),
    ...(hasAudience(form) && { title: form.title.trim(), description: form.description.trim() }),
    ...(choices.length > 0 && { choices }),
    effects: shownEffects(form).map(copyEffect),
  };
}
