// How the editor offers and words each type of effect. Which fields a type has is said by the rules' own table.
import { formatWhole } from '@/app/formatting/formats';
import { buildItemName, findCasusBelliName, provinceLabel } from '@/app/formatting/names';
import { numFormat } from '@/app/formatting/numFormat';
import { store } from '@/app/store/store';
import type { TextKey } from '@/localisation/StringTable';
import { getResourceLabel } from '@/rules/events/changeableResources';
import { DEFAULT_SUPPORT_PERCENT } from '@/rules/events/domesticEffects';
import { EFFECTS, type EffectField, isEffectType } from '@/rules/events/effects';
import { findBuildingItem } from '@/simulation/provinces/buildings';
import type { EventEffectType } from '@/simulation/scenario/MapConfiguration';
import { findCountry, localizedCountryName, type SelectableCountry } from '../selectableCountries';
import type { EditorEffect } from './EditorEvent';
import { ideologyLabel, say } from './wording';

/**
 * One row of the table below. `label` is only a text key, whereas `phrase` is a function that
 * yields finished text, so the words are looked up at the moment a card asks for them. `amount`
 * and `defaults` are left out by a type that needs neither a special control nor a special start
 * value.
 */
export interface EffectTypeRow {
  label: TextKey;
  /** A card's line reads: the country, the phrase, the target. */
  phrase: ((effect: EditorEffect, countries: readonly SelectableCountry[]) => string) | null;
  /** How its `amount` is entered, if not as a plain number. */
  amount?: { control: 'percent'; sign: string } | { control: 'slider'; max: number; step: number };
  /** Where a new effect of this type differs from the usual defaults of its fields. */
  defaults?: EditorEffect;
}

/**
 * For a type whose words take no value from the effect itself. `say` has to stay inside the arrow:
 * called outside it, the text would be fetched once, while this module loads, and never again.
 */
const plain = (label: TextKey, phrase: TextKey): EffectTypeRow => ({ label, phrase: () => say(phrase) });

/**
 * Amounts are stored as fractions and shown as whole percents. Rounding also removes floating
 * point residue: 0.29 * 100 gives 28.999999999999996, which becomes 29. An absent fraction counts
 * as 0.
 */
export const inPercent = (fraction = 0) => Math.round(100 * fraction);

/**
 * An effect without ids gives an empty string. Since `provinceLabel` is handed to `map` directly,
 * it also receives the index and the array, which matters if it is ever given a second parameter.
 */
const provinceList = ({ provinceIds = [] }: EditorEffect) => provinceIds.map(provinceLabel).join(', ');

/**
 * Serves both kinds of civil war, which differ in how they name the rebels: by the id of a country
 * or by a typed name.
 */
function civilWarPhrase(effect: EditorEffect, countries: readonly SelectableCountry[]): string {
  const { ideology, rebelCountryId, displayName = '', supportPercentage = DEFAULT_SUPPORT_PERCENT } = effect;
  const rebels = findCountry(countries, rebelCountryId);
  // A country that is found wins over the typed name. If the id is absent or leads to no country,
  // `displayName` is used, and that may be empty.
  const name = rebels ? localizedCountryName(rebels) : displayName;
  return say('scenarioEditorEffCivilWar', ideologyLabel(ideology), name, supportPercentage);
}

function resourcesPhrase({ amount = 0, resource = '' }: EditorEffect): string {
  const resourceName = getResourceLabel(store.state.localizedStrings, resource);
  // A gain gets an explicit plus, so 5 reads "+5". A loss such as -3 already carries its sign, and
  // 0 is shown without one.
  return say('scenarioEditorEffGains', amount > 0 ? `+${amount}` : amount, resourceName);
}

function buildingPhrase({ buildingType = '', level = 1, provinceId }: EditorEffect): string {
  const item = findBuildingItem(buildingType);
  // Compared with undefined rather than tested for truth, so that a province with the id 0 would
  // still count as a chosen one. Only a missing id selects the wording for a random province.
  const key = provinceId === undefined ? 'scenarioEditorEffAddsBuildingRandom' : 'scenarioEditorEffAddsBuilding';
  // A building type that cannot be found is shown by its raw key, so the card still tells the
  // author what the effect holds.
  return say(key, formatWhole(level), item ? buildItemName(item) : buildingType, provinceLabel(provinceId));
}

/** In the order of their chooser. */
export const EFFECT_TYPES: Record<EventEffectType, EffectTypeRow> = {
  addCasusBelli: {
    label: 'scenarioEditorEffectAddCasusBelli',
    // A missing index becomes -1 and not 0, because 0 would be looked up like an index that the
    // author had chosen. If no name is found, the card falls back to "CB".
    phrase: ({ casusBelliIndex = -1 }) => say('scenarioEditorEffGetsCB', findCasusBelliName(casusBelliIndex) ?? 'CB'),
  },
  triggerEvent: {
    label: 'scenarioEditorEffectTriggerEvent',
    // A card draws it as a link.
    phrase: null,
  },
  setVariable: {
    label: 'scenarioEditorEffectSetVariable',
    // Without the fallbacks a half filled effect would print the word "undefined". They use ?? and
    // not ||, so a value of 0 is still shown.
    phrase: ({ variableName, value }) => `${variableName ?? ''} = ${value ?? ''}`,
  },
  annexCountry: plain('scenarioEditorEffectAnnexCountry', 'scenarioEditorEffAnnexes'),
  annexCountryWithCores: plain('scenarioEditorEffectAnnexCountryCores', 'scenarioEditorEffAnnexesCores'),
  annexCountryWithCoresAndMilitary: plain(
    'scenarioEditorEffectAnnexCountryCoresMilitary',
    'scenarioEditorEffAnnexesCoresMilitary',
  ),
  addGuarantee: plain('scenarioEditorEffectGuaranteeIndependence', 'scenarioEditorEffGuarantees'),
  removeAlliance: plain('scenarioEditorEffectRemoveAlliance', 'scenarioEditorEffBreaksAlliance'),
  removeGuarantee: plain('scenarioEditorEffectRemoveGuarantee', 'scenarioEditorEffRevokesGuarantee'),
  addDevastationToCountry: {
    label: 'scenarioEditorEffectAddDevastation',
    amount: { control: 'percent', sign: '+' },
    // Converts the stored fraction for display: 0.25 is worded as 25. An absent amount reads as 0
    // through the default of `inPercent`.
    phrase: ({ amount }) => say('scenarioEditorEffSuffersDevastation', formatWhole(inPercent(amount))),
  },
  removeDevastationFromCountry: {
    label: 'scenarioEditorEffectRemoveDevastation',
    amount: { control: 'percent', sign: '-' },
    // The number is worded without a minus, since the phrase itself tells the direction. The
    // `sign` above belongs to the control in which the amount is entered.
    phrase: ({ amount }) => say('scenarioEditorEffRecoversDevastation', formatWhole(inPercent(amount))),
  },
  setAiAggressiveness: {
    label: 'scenarioEditorEffectSetAiAggressiveness',
    amount: { control: 'slider', max: 1.5, step: 0.05 },
    defaults: { amount: 0.5 },
    // Two decimals are enough to tell neighbouring slider positions apart, as the step is 0.05.
    // The 0 here covers an effect stored without an amount; a new one starts at 0.5 through
    // `defaults`.
    phrase: ({ amount = 0 }) => say('scenarioEditorEffSetsAiAggressiveness', numFormat(amount, { fractionDigits: 2 })),
  },
  startCivilWar: { label: 'scenarioEditorEffectStartCivilWar', phrase: civilWarPhrase },
  startCustomCivilWar: { label: 'scenarioEditorEffectStartCustomCivilWar', phrase: civilWarPhrase },
  declareWar: plain('scenarioEditorEffectDeclareWar', 'scenarioEditorEffDeclaresWar'),
  makePeace: plain('scenarioEditorEffectMakePeace', 'scenarioEditorEffMakesPeace'),
  formAlliance: plain('scenarioEditorEffectFormAlliance', 'scenarioEditorEffFormsAlliance'),
  addNonAggressionPact: plain('scenarioEditorEffectAddNonAggressionPact', 'scenarioEditorEffFormsNonAggressionPact'),
  addEmbargo: plain('scenarioEditorEffectAddEmbargo', 'scenarioEditorEffAddsEmbargo'),
  removeEmbargo: plain('scenarioEditorEffectRemoveEmbargo', 'scenarioEditorEffLiftsEmbargo'),
  setNextInvasionTarget: plain('scenarioEditorEffectSetNextInvasionTarget', 'scenarioEditorEffTargetsForInvasion'),
  resetRelationsWithCountry: plain('scenarioEditorEffectResetRelations', 'scenarioEditorEffResetsRelations'),
  makePuppet: plain('scenarioEditorEffectMakePuppet', 'scenarioEditorEffMakesPuppet'),
  transferPuppet: plain('scenarioEditorEffectTransferPuppet', 'scenarioEditorEffTakesOverPuppet'),
  releasePuppet: plain('scenarioEditorEffectReleasePuppet', 'scenarioEditorEffReleasedFromOverlord'),
  changeIdeology: {
    label: 'scenarioEditorEffectChangeIdeology',
    // The ideology is appended after the text instead of being filled into it, so it stands last
    // whatever the language.
    phrase: ({ ideology }) => `${say('scenarioEditorEffBecomes')} ${ideologyLabel(ideology)}`,
  },
  addResources: { label: 'scenarioEditorEffectAddResources', phrase: resourcesPhrase },
  gainProvinces: {
    label: 'scenarioEditorEffectGainProvinces',
    phrase: (effect) => say('scenarioEditorEffGainsProvinces', provinceList(effect)),
  },
  gainProvincesAndCores: {
    label: 'scenarioEditorEffectGainProvincesAndCores',
    phrase: (effect) => say('scenarioEditorEffGainsProvincesCores', provinceList(effect)),
  },
  addBuilding: { label: 'scenarioEditorEffectAddBuilding', phrase: buildingPhrase },
  addUnits: {
    label: 'scenarioEditorEffectAddUnits',
    // An effect without a count is worded as one unit, just as a building without a level is
    // worded as level 1.
    phrase: ({ unitCount = 1 }) => say('scenarioEditorEffAddsUnits', formatWhole(unitCount)),
  },
};

/** Nothing for a type that the game does not know. */
export function findEffectType(type: string | undefined): EffectTypeRow | undefined {
  // The check has to come before the lookup. Types are read from stored scenarios and may be any
  // text, and a bare lookup of "constructor" would find the member that every plain object
  // inherits.
  return isEffectType(type) ? EFFECT_TYPES[type] : undefined;
}

/**
 * An unknown type yields an empty list instead of undefined, so callers can loop over the result
 * without a check of their own.
 */
export function effectFields(type: string | undefined): readonly EffectField[] {
  return isEffectType(type) ? EFFECTS[type].fields : [];
}
