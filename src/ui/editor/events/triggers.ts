// Events start each other by name.
import type { EditorEffect, EditorEvent } from './EditorEvent';

export const isTrigger = (effect: EditorEffect) => effect.type === 'triggerEvent';

export function triggerNames(effects: readonly EditorEffect[] = []): string[] {
  return effects.filter(isTrigger).flatMap(({ eventName }) => eventName || []);
}

/** An event's own effects and those of its choices. */
export function allEffects({ effects = [], choices = [] }: Pick<EditorEvent, 'effects' | 'choices'>): EditorEffect[] {
  return [...effects, ...choices.flatMap((choice) => choice.effects ?? [])];
}

export const getAllTriggerEventNames = (event: EditorEvent) => new Set(triggerNames(allEffects(event)));

/** The indices of the events that trigger the one at `index` or are triggered by it. */
export function findConnectedIndices(events: readonly EditorEvent[], index: number): Set<number> {
  const centre = events[index];
  if (!centre) return new Set();
  const triggered = getAllTriggerEventNames(centre);
  const isLinked = (other: EditorEvent) =>
    triggered.has(other.name ?? '') || getAllTriggerEventNames(other).has(centre.name ?? '');
  return new Set(events.flatMap((other, otherIndex) => (otherIndex !== index && isLinked(other) ? otherIndex : [])));
}

/** Of two events with one name, the first. */
export function indexByName(events: readonly EditorEvent[]): Map<string | undefined, EditorEvent> {
  return new Map(events.toReversed().map((event) => [event.name, event]));
}

/** By the name of an event, the first other event that triggers it. */
export function indexTriggeringEvents(events: readonly EditorEvent[]): Map<string | undefined, EditorEvent> {
  const links = events.toReversed().flatMap((event) => {
    const others = [...getAllTriggerEventNames(event)].filter((name) => name !== event.name);
    return others.map((name) => [name, event] as const);
  });
  return new Map(links);
}

/** Points the triggers among these effects at the new name, in place. */
export function renameTriggers(effects: readonly EditorEffect[], oldName: string, newName: string): void {
  for (const effect of effects) if (isTrigger(effect) && effect.eventName === oldName) effect.eventName = newName;
}

const copyEffects = <Holder extends { effects?: EditorEffect[] }>(holder: Holder): Holder =>
  holder.effects ? { ...holder, effects: holder.effects.map((effect) => ({ ...effect })) } : holder;

/** A new list, in which only the events that named the old name are new records. */
export function renameEventReferences(events: readonly EditorEvent[], oldName: string, newName: string): EditorEvent[] {
  return events.map((event) => {
    if (!getAllTriggerEventNames(event).has(oldName)) return event;
    const renamed = copyEffects(event.choices ? { ...event, choices: event.choices.map(copyEffects) } : event);
    renameTriggers(allEffects(renamed), oldName, newName);
    return renamed;
  });
}
