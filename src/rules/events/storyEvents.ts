/*
 * Turns event definitions into messages and questions for single countries, and carries out the
 * answers. A question is stored in the country's storyEventsMap under an id from takeStoryId and
 * then announced; it leaves the map when answered or when its time runs out, and expiry takes the
 * same path as an answer. The civil war question is a built-in definition with the data of the
 * coming war attached, so answering it starts the war as well. The methods expect a
 * GameEventProcessor as this, because they use its game, its id counter and its way of executing
 * effects.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { contentLimits } from '@/simulation/content/contentLimits';
import type { Country } from '@/simulation/countries/Country';
import { selectTemplateIndex } from '@/simulation/countries/countryNaming';
import { createFlagData } from '@/simulation/countries/FlagData';
import type { CivilWarSideChoice, StoryEvent } from '@/simulation/countries/holdings';
import { anyCountry, nextFreeWireId } from '@/simulation/ids';
import type { Ideology } from '@/simulation/kinds';
import type { EventDefinition } from '@/simulation/scenario/MapConfiguration';
import { cutText } from '@/simulation/scenario/readers';
import type { CivilWarOptions } from '../upheaval/civilWars';
import type { GameEventProcessor } from './GameEventProcessor';

export const FIRST_STORY_ID = 1;
/**
 * Expiry is looked at on every tenth tick. A story received at tick 3 with a patience of 100 runs
 * out after tick 103 and is closed at tick 110.
 */
const EXPIRY_INTERVAL_TICKS = 10;

/** The government comes first: the first choice is taken for a player who does not answer. */
const SIDE_CHOICE: EventDefinition = {
  titleKey: 'civilWarChoiceTitle',
  descriptionKey: 'civilWarChoiceDesc',
  choices: [
    { labelKey: 'civilWarChoiceSupportGovernment', aiWeight: 1, joinsRebels: false },
    { labelKey: 'civilWarChoiceSupportRebels', aiWeight: 1, joinsRebels: true },
  ],
};

/** What events tell countries and ask of them. */
export class StoryEvents {
  /** Needs no answer and leaves no record. */
  _notify(this: GameEventProcessor, country: Country, definition: EventDefinition): void {
    const story = { storyEventId: takeStoryId(this), targetCountryId: country.id, ...textsOf(definition) };
    this.gameProcessor.events.emit('onStoryNotification', story);
  }

  _queueStoryEvent(
    this: GameEventProcessor,
    country: Country,
    definition: EventDefinition,
    civilWar: CivilWarSideChoice | null = null,
  ): void {
    const game = this.gameProcessor;
    const story: StoryEvent = {
      id: takeStoryId(this),
      eventName: definition.name ?? null,
      targetCountryId: country.id,
      ...textsOf(definition),
      choices: definition.choices ?? [],
      civilWar,
      tickReceived: game.gameTickCounter,
    };
    // Stored before it is announced, so that a listener already finds the story in the map.
    country.storyEventsMap.set(story.id, story);
    // Null tells listeners that this is the built-in side question and not an event of the
    // scenario.
    const eventDef = civilWar ? null : definition;
    game.events.emit('onStoryEventQueued', { storyEventId: story.id, targetCountryId: country.id, eventDef });
  }

  /** An answer that names no choice still uses the question up. */
  processStoryEventResponse(this: GameEventProcessor, countryId: number, storyId: number, choiceIndex: number): void {
    const stories = this.gameProcessor.COUNTRIES.get(countryId)?.storyEventsMap;
    const story = stories?.get(storyId);
    // A story that was already answered or has expired is no longer in the map, so a late or
    // repeated answer changes nothing.
    if (!stories || !story) return;
    // Removed before its effects run, so that nothing they set off can answer the same story a
    // second time.
    stories.delete(storyId);
    const choice = story.choices[choiceIndex];
    if (!choice) return;
    this._executeEffects(choice.effects);
    if (story.civilWar) this._startChosenSideCivilWar(story.civilWar, choice.joinsRebels ?? false);
  }

  _expireStoryEvents(this: GameEventProcessor): void {
    const { gameTickCounter: tick, COUNTRIES } = this.gameProcessor;
    if (tick % EXPIRY_INTERVAL_TICKS !== 0) return;
    const patience = gameConfig.storyEventDurationTicks + gameConfig.diplomaticProposalDurationMarginTicks;
    for (const country of COUNTRIES) {
      for (const story of country.storyEventsMap.values()) {
        // Choice 0 is the answer for a silent player. A story without choices is merely removed.
        // Deleting the current entry while looping over a Map is allowed and skips none of the
        // others.
        if (story.tickReceived + patience < tick) this.processStoryEventResponse(country.id, story.id, 0);
      }
    }
  }

  /** Asks the country's player for his side. False when there is no player, or too little land to split. */
  queueCivilWarSideChoice(
    this: GameEventProcessor,
    country: Country,
    ideology: Ideology,
    supportFraction: number,
    options: CivilWarOptions = {},
  ): boolean {
    const game = this.gameProcessor;
    // False means that no question was queued, so the caller knows that no answer will start this
    // war.
    if (!country._isHuman || !game.findCivilWarRegion(country)) return false;
    const flag = options.flagData ?? country.ideologyReform?.pendingFlagData;
    // The war starts at the answer, perhaps many ticks later, so all that describes it is fixed
    // here and travels with the story. An empty rebel name is stored as null.
    this._queueStoryEvent(country, SIDE_CHOICE, {
      countryId: country.id,
      ideology,
      supportFraction,
      rebelName: options.rebelName || null,
      flagData: flag ? createFlagData(flag) : null,
      // Drawn now, so that the question can name the rebels.
      rebelTemplateIndex: selectTemplateIndex(ideology, game.random.quick),
      rebelCountryId: options.rebelCountryId ?? null,
      nationProvinceCount: options.nationProvinceCount ?? null,
    });
    return true;
  }

  _startChosenSideCivilWar(this: GameEventProcessor, sideChoice: CivilWarSideChoice, playerJoinsRebels: boolean): void {
    // What remains after the three named fields is passed on as the options of the war.
    const { countryId, ideology, supportFraction, ...options } = sideChoice;
    const game = this.gameProcessor;
    const country = game.COUNTRIES.get(countryId);
    // Looked up afresh, since the country may be gone by the time its player answers.
    if (country) game.startCivilWarFromEvent(country, ideology, supportFraction, { ...options, playerJoinsRebels });
  }
}

function takeStoryId(events: GameEventProcessor): number {
  // An answer names its story by id, so an id still pending in any country must not be given out
  // again.
  const isPending = (id: number) => anyCountry(events.gameProcessor, (country) => country.storyEventsMap.has(id));
  const id = nextFreeWireId(events.nextStoryEventId, FIRST_STORY_ID, isPending);
  // Moved on even for a notification, which is stored nowhere and so would not show up as pending:
  // after id 7 the search begins at 8.
  events.nextStoryEventId = id + 1;
  return id;
}

function textsOf({ name, title, titleKey, description, descriptionKey }: EventDefinition) {
  // An empty title falls back to the event's name, which is read at full length and therefore has
  // to be cut here. The side question has neither, so its title is empty and the title key carries
  // the text.
  return {
    title: title || cutText(name ?? '', contentLimits.EVENT_TITLE_MAX),
    titleKey: titleKey || null,
    description: description ?? '',
    descriptionKey: descriptionKey || null,
  };
}
