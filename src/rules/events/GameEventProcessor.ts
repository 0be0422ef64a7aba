/*
 * Runs the scenario's events. Loading validates the definitions and sorts out those that can fire
 * by themselves; at each interval these are tested in list order, and one that passes is marked as
 * fired before anything else happens. Its targets then decide whether a question is queued or the
 * effects run and countries are told. What conditions and effects do is looked up by type in two
 * tables, and they share the script's variables. Fired events, variables and the definitions
 * themselves are part of the saved state.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { include } from '@/simulation/foundations/include';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { detMat } from '@/simulation/maths/detMat';
import { dateToMs } from '@/simulation/maths/time';
import type {
  EventCondition,
  EventDefinition,
  EventEffect,
  VariableValue,
} from '@/simulation/scenario/MapConfiguration';
import { CONDITIONS } from './conditions';
import { EFFECTS } from './effects';
import { readEvent } from './readEvent';
import { resolveEventCountry } from './references';
import { FIRST_STORY_ID, StoryEvents } from './storyEvents';

export interface GameEventProcessorState {
  firedOnceEvents: string[];
  eventDefinitions: EventDefinition[];
  variables: [name: string, value: VariableValue][];
  nextStoryEventId: number;
  disabled: boolean;
}

/**
 * Merges with the class of the same name, so that the type checker knows the methods of
 * `StoryEvents`; the call at the end of the file supplies them at run time.
 */
export interface GameEventProcessor extends StoryEvents {}

/** The scenario's script: it tests the conditions of its events on a schedule and fires each event once at most. */
export class GameEventProcessor {
  static readonly CONDITION_TYPE_NAMES = Object.freeze(Object.keys(CONDITIONS));
  static readonly EFFECT_TYPE_NAMES = Object.freeze(Object.keys(EFFECTS));

  registeredEvents: EventDefinition[] = [];
  /** Of two events with one name, the later. */
  eventsByName = new Map<string, EventDefinition>();
  /** The events that can fire by themselves, each with the tick before which it need not be looked at. */
  conditionEvents: { eventDef: EventDefinition; dateTickThreshold: number }[] = [];
  /**
   * Holds names, or "#" and the position in `registeredEvents` for nameless events. Those
   * positions stay right after loading a save because the validated list is saved with them.
   */
  firedOnceEvents = new Set<string>();
  variables = new Map<string, VariableValue>();
  /** For the running list of effects: by country, its size before the list first split it. */
  civilWarNationProvinceCounts = new Map<number, number>();
  nextStoryEventId = FIRST_STORY_ID;
  disabled = false;

  constructor(readonly gameProcessor: GameProcessor) {}

  /** Replaces the script with the valid events of a list. The game's start date must be known. */
  loadEvents(definitions: unknown): void {
    // Leaves the present script in place, which is also what happens when a saved state has no
    // definitions.
    if (!Array.isArray(definitions)) return;
    this.registeredEvents = definitions.flatMap((definition) => this._validate(definition) ?? []);
    this.eventsByName = new Map();
    this.conditionEvents = [];
    for (const eventDef of this.registeredEvents) this.register(eventDef);
  }

  processTick(tick: number): void {
    if (this.disabled || tick % gameConfig.eventTickInterval !== 0) return;
    // Effects take hold at once, so an event can meet a condition that one earlier in the list has
    // just fulfilled.
    for (const { eventDef, dateTickThreshold } of this.conditionEvents) {
      if (tick >= dateTickThreshold) this._tryFireEvent(eventDef);
    }
    this._expireStoryEvents();
  }

  /** The event must still meet its own conditions. */
  fireEventByName(name = ''): void {
    // The only way here to fire an event that is `triggeredOnly` or has no conditions. One that
    // has fired before is passed over without a warning.
    const definition = this.eventsByName.get(name);
    if (definition) this._tryFireEvent(definition);
    else console.warn(`[EventProcessor] Cannot find event "${name}" to trigger`);
  }

  serialize(): GameEventProcessorState {
    // Sets and maps are turned into arrays, since JSON would write them as empty objects.
    return {
      firedOnceEvents: [...this.firedOnceEvents],
      eventDefinitions: this.registeredEvents,
      variables: [...this.variables],
      nextStoryEventId: this.nextStoryEventId,
      disabled: this.disabled,
    };
  }

  deserialize(state?: Partial<GameEventProcessorState> | null): void {
    if (!state) return;
    this.loadEvents(state.eventDefinitions);
    // What a saved state lacks keeps its present value, here and below.
    this.firedOnceEvents = new Set(state.firedOnceEvents ?? this.firedOnceEvents);
    this.variables = new Map(state.variables ?? this.variables);
    // Unlike the lines around it, this also passes over a saved 0.
    this.nextStoryEventId = state.nextStoryEventId || this.nextStoryEventId;
    this.disabled = state.disabled ?? this.disabled;
  }

  _validate(definition: unknown): EventDefinition | undefined {
    return readEvent(definition);
  }

  /** Negative for a date before the start of the game. */
  _dateToTick(year: number, month: number, day = 1): number {
    // If a tick stood for one hour, a date one day after the start would give 24.
    const sinceStartMs = dateToMs(year, month, day) - this.gameProcessor.startDateMs;
    return detMat.floor(sinceStartMs / gameConfig.tickToRealLifeMs);
  }

  _checkConditions(conditions: EventCondition[] = []): boolean {
    // An unknown type gives undefined and so fails the whole list, while an empty list holds.
    return conditions.every((condition) => CONDITIONS[condition.type]?.holds(this.gameProcessor, this, condition));
  }

  _executeEffects(effects: EventEffect[] | undefined): void {
    if (!effects) return;
    // Put aside and restored, so that a list run from within one of these effects counts for
    // itself and leaves the outer counts as they were.
    const outerCounts = this.civilWarNationProvinceCounts;
    this.civilWarNationProvinceCounts = new Map();
    for (const effect of effects) EFFECTS[effect.type]?.apply(this.gameProcessor, this, effect);
    this.civilWarNationProvinceCounts = outerCounts;
  }

  _tryFireEvent(definition: EventDefinition): void {
    // A third event without a name gets "#2". Events that share a name share the key, so when one
    // has fired the others cannot.
    const key = definition.name || `#${this.registeredEvents.indexOf(definition)}`;
    if (this.firedOnceEvents.has(key) || !this._checkConditions(definition.conditions)) return;
    // Marked before it fires, so an effect that triggers the same event again finds it used. It
    // also stays used if it turns out to be blocked or without a living target.
    this.firedOnceEvents.add(key);
    this._fireEvent(definition);
  }

  _fireEvent(definition: EventDefinition): void {
    if (this._isAiOnlyBlocked(definition)) return;
    if (definition.broadcast) {
      this.runAndTell(definition, this.gameProcessor.COUNTRIES);
      return;
    }
    const references = this._getAuthoredTargetIds(definition);
    const targets = this._resolveTargetCountries(references);
    const [firstTarget] = targets;
    // Targets were named but none is alive, so not even the effects run. An event that names no
    // target goes on and simply tells nobody.
    if (references.length > 0 && !firstTarget) return;
    // Only the first living target is asked, and the event's own effects are skipped in favour of
    // those of the choice.
    if (firstTarget && definition.choices?.length) this._queueStoryEvent(firstTarget, definition);
    else this.runAndTell(definition, targets);
  }

  /** An event without a target is taken to be about the first country that its effects name. */
  _isAiOnlyBlocked({ aiOnly, targetCountryId, effects = [] }: EventDefinition): boolean {
    if (!aiOnly) return false;
    const references = targetCountryId ? [targetCountryId] : effects.flatMap(({ countryId }) => countryId ?? []);
    return this._resolveTargetCountries(references)[0]?.isHuman ?? false;
  }

  /**
   * Returns the ids as written, dead countries included, so that the caller can tell a lost target
   * from none at all. A list takes precedence over the single id.
   */
  _getAuthoredTargetIds({ targetCountryId, targetCountryIds }: EventDefinition): number[] {
    if (targetCountryIds?.length) return targetCountryIds;
    return targetCountryId ? [targetCountryId] : [];
  }

  /** The living ones, each once. */
  _resolveTargetCountries(references: number[]): Country[] {
    // A set keeps the order of first appearance: C, a fallen country, B, C becomes C, B.
    return [...new Set(references.flatMap((reference) => resolveEventCountry(this.gameProcessor, reference) ?? []))];
  }

  private runAndTell(definition: EventDefinition, audience: Iterable<Country>): void {
    this._executeEffects(definition.effects);
    for (const country of audience) this._notify(country, definition);
  }

  private register(eventDef: EventDefinition): void {
    const { name, conditions = [], triggeredOnly } = eventDef;
    if (name) this.eventsByName.set(name, eventDef);
    // Without a date condition the event is looked at in every run.
    let dateTickThreshold = -Infinity;
    for (const condition of conditions) {
      if (condition.type !== 'dateAtLeast' || !condition.date) continue;
      const { year, month, day } = condition.date;
      condition._tickThreshold = this._dateToTick(year, month, day || 1);
      // All conditions must hold, so the latest date decides: with thresholds of 100 and 300 the
      // event is first looked at from tick 300.
      dateTickThreshold = Math.max(dateTickThreshold, condition._tickThreshold);
    }
    // An empty list of conditions would count as fulfilled, so such events are kept out here and
    // wait to be called by name.
    if (conditions.length > 0 && !triggeredOnly) this.conditionEvents.push({ eventDef, dateTickThreshold });
  }
}

include(GameEventProcessor, StoryEvents);
