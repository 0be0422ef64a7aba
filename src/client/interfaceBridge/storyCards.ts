/*
 * Builds the cards for scripted story events, including those that ask the player to take a side
 * in a civil war. displayStoryEvent finds the queued story, resolves its texts and leaves the
 * description, choices and flag to describeChoices or describeSides. Both add a preview of effects
 * to each choice. displayStoryNotification emits the same event for stories that ask nothing and
 * need just to be dismissed.
 */
import { ideologyName } from '@/app/formatting/names';
import type { CountryLook } from '@/app/snapshots/CountryUiData';
import type { StoryEventOffer } from '@/app/snapshots/diplomacy';
import type { RichTooltipSegment } from '@/app/snapshots/tooltips';
import { fillText, segmentText } from '@/localisation/placeholders';
import { findText } from '@/localisation/StringTable';
import { getRebelLandColor } from '@/rules/upheaval/civilWars';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { createFlagData } from '@/simulation/countries/FlagData';
import type { CivilWarSideChoice, StoryEvent } from '@/simulation/countries/holdings';
import type { SimulationEvents } from '@/simulation/events';
import { previewEffects } from './effectPreviews';
import type { UiController } from './UiController';

type Choice = StoryEvent['choices'][number];
type StoryContent = Pick<StoryEventOffer, 'description' | 'choices' | 'flagData'>;

/** Cards for the scenario's events, and for the choice of sides in a civil war. */
export class StoryCards {
  displayStoryEvent(
    this: UiController,
    { storyEventId, targetCountryId, silent = false }: SimulationEvents['onStoryEventQueued'] & { silent?: boolean },
  ): void {
    // The event carries ids alone, so the story is read from the country's own map. One that is no
    // longer there gives no card.
    const country = this.game.gameProcessor.COUNTRIES.get(targetCountryId);
    const story = country?.storyEventsMap.get(storyEventId);
    if (!country || !story || !this.isPlayerAddressed(targetCountryId)) return;
    // A copy with resolved texts, so the queued story keeps its keys and fallbacks. This has to
    // come before the sides are described, because describeSides fills the rebels' name and
    // ideology into the resolved description.
    const told = {
      ...story,
      description: this._resolveLocalizedString(story.descriptionKey, story.description),
      choices: story.choices.map((choice) => ({
        ...choice,
        label: this._resolveLocalizedString(choice.labelKey, choice.label ?? ''),
      })),
    };
    this.game.$globalEvents.$emit('story-event-offered', {
      storyEventId,
      title: this._resolveLocalizedString(story.titleKey, story.title),
      ...(story.civilWar ? describeSides(this, told, story.civilWar, country) : describeChoices(this, told)),
      silent,
      startTick: story.tickReceived,
    });
  }

  /**
   * Unlike displayStoryEvent, this takes its texts from the event itself and looks nothing up in
   * the country's map, so the story need not be queued.
   */
  displayStoryNotification(this: UiController, story: SimulationEvents['onStoryNotification']): void {
    if (!this.isPlayerAddressed(story.targetCountryId)) return;
    this.game.$globalEvents.$emit('story-event-offered', {
      storyEventId: story.storyEventId,
      title: this._resolveLocalizedString(story.titleKey, story.title),
      description: this._resolveLocalizedString(story.descriptionKey, story.description),
      choices: [{ label: this.strings.story_notification_dismiss }],
      isNotification: true,
    });
  }

  _buildChoiceTooltip(this: UiController, choice: Choice): RichTooltipSegment[][] {
    return previewEffects(this, choice.effects ?? []);
  }

  /**
   * Shows the country that the choice would support: the present one, or the rebels as
   * _civilWarRebelSegment pictures them. Without an own country the tooltip is empty.
   */
  _buildCivilWarChoiceTooltip(
    this: UiController,
    civilWar: CivilWarSideChoice,
    choice: Choice,
  ): RichTooltipSegment[][] {
    const { strings, game } = this;
    const country = game.ownCountry;
    if (!country) return [];
    if (!choice.joinsRebels)
      return [segmentText(strings.civilWarChoiceSupportGovernmentTooltip, [this.getCountryUiData(country)])];
    return [segmentText(strings.civilWarChoiceSupportRebelsTooltip, [_civilWarRebelSegment(this, civilWar, country)])];
  }

  /**
   * The scenario's own text is used when findText returns null or undefined for the key.
   */
  _resolveLocalizedString(this: UiController, key: string | null | undefined, fallback: string): string {
    return findText(this.strings, key) ?? fallback;
  }
}

function describeChoices(ui: UiController, { description, choices }: StoryEvent): StoryContent {
  return {
    description,
    choices: choices.map((choice) => ({ ...choice, effectsPreview: ui._buildChoiceTooltip(choice) })),
    flagData: null,
  };
}

/**
 * The rebels' look is worked out here for the description and the flag, and again in the tooltip
 * of a choice that joins them. Both use the same function, so the name on the card and in the
 * tooltip agree.
 */
function describeSides(
  ui: UiController,
  story: StoryEvent,
  civilWar: CivilWarSideChoice,
  country: Country,
): StoryContent {
  const rebels = _civilWarRebelSegment(ui, civilWar, country);
  return {
    description: fillText(story.description, rebels.name, ideologyName(civilWar.ideology)),
    choices: story.choices.map((choice) => ({
      ...choice,
      effectsPreview: ui._buildCivilWarChoiceTooltip(civilWar, choice),
    })),
    flagData: rebels.flagData,
  };
}

/** The rebels have not risen yet: they are a fallen country that would return, or are made from the divided one. */
function _civilWarRebelSegment(ui: UiController, civilWar: CivilWarSideChoice, country: Country): CountryLook {
  const { rebelCountryId, ideology, rebelTemplateIndex: nameTemplateIndex } = civilWar;
  // A null id means that no fallen country was named. An id that is not among the capitulated
  // countries ends the same way: the look is then derived from the divided country below.
  const fallen = rebelCountryId === null ? undefined : ui.game.gameProcessor.CAPITULATED_COUNTRIES.get(rebelCountryId);
  if (fallen) {
    // The flag data is copied, so the card does not share the object that belongs to the fallen
    // country.
    return { name: ui.localizedCountryName(fallen), landColor: fallen.landColor, flagData: { ...fallen.flagData } };
  }
  // A rebelName given by the scenario wins. Otherwise the name is formed from the divided
  // country's name parts with the rebels' ideology and template. The flag follows the same idea:
  // the civil war's own flag data if given, else the country's. The land colour is always derived
  // from the country's colour and the ideology.
  const { nameKey, name, baseName, adjName } = country;
  return {
    name:
      civilWar.rebelName ||
      getLocalizedCountryName(
        { nameKey, name, baseName, adjName, ideology, nameTemplateIndex, isRebel: true },
        ui.strings,
      ),
    landColor: getRebelLandColor(country.landColor, ideology),
    flagData: createFlagData(civilWar.flagData ?? country.flagData),
  };
}
