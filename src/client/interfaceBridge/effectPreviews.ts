// What a story's choice will do, told line by line before the player makes it.
import { buildItemName, findCasusBelliName, ideologyName } from '@/app/formatting/names';
import { numFormat } from '@/app/formatting/numFormat';
import type { CountryLook } from '@/app/snapshots/CountryUiData';
import type { RichTooltipSegment } from '@/app/snapshots/tooltips';
import { fillText, segmentText } from '@/localisation/placeholders';
import type { TextKey } from '@/localisation/StringTable';
import { canEndAlliance } from '@/rules/diplomacy/alliances';
import { getResourceLabel } from '@/rules/events/changeableResources';
import { resolveEventCountry, resolveEventCountryId } from '@/rules/events/references';
import type { Country } from '@/simulation/countries/Country';
import { findBuildingItem } from '@/simulation/provinces/buildings';
import type { EventEffect, EventEffectType } from '@/simulation/scenario/MapConfiguration';
import type { UiController } from './UiController';

/**
 * A country is passed on as a record and not as its bare name, so that the finished segment can
 * still tell which country it is about.
 */
type Value = string | number | CountryLook;
/** A text and the values of its placeholders. One that lacks a value is not told. */
type Line = [key: TextKey, ...values: (Value | undefined)[]];
/**
 * An empty list means that there is nothing to tell, and one effect may give several lines.
 */
type Preview = (effect: EventEffect, ui: UiController) => Line[];

/** Fallen countries too: an event can bring them back. Nothing for an id that no longer means anybody. */
function _countrySegment(ui: UiController, reference: number | undefined): Value | undefined {
  // The two failures differ. A reference that leads to no id gives undefined, which makes
  // `previewEffects` drop the line, whereas an id without a country still gives a text with its
  // number.
  const countryId = resolveEventCountryId(ui.game.gameProcessor, reference);
  if (countryId === undefined) return undefined;
  const country = ui.game.gameProcessor.resolveCountry(countryId);
  return country ? ui.getCountryUiData(country) : fillText(ui.strings.countryFallback, String(countryId));
}

/** A line that begins with the effect's country. */
const about =
  (key: TextKey, details: (effect: EventEffect, ui: UiController) => (Value | undefined)[] = () => []): Preview =>
  (effect, ui) => [[key, _countrySegment(ui, effect.countryId), ...details(effect, ui)]];

/**
 * A line that needs both countries: if the target cannot be resolved, its undefined value keeps
 * the whole line from being told.
 */
const between = (key: TextKey) => about(key, ({ targetCountryId }, ui) => [_countrySegment(ui, targetCountryId)]);
/**
 * Amounts are written as shares, so 0.25 is told as 25. A missing amount counts as 0 and the line
 * is still told.
 */
const withPercentage = (key: TextKey) => about(key, ({ amount = 0 }) => [Math.round(100 * amount)]);
const withProvinces = (key: TextKey) =>
  about(key, ({ provinceIds }, ui) => {
    // Anything but a list of ids is taken as an empty one, which keeps the count at 0 and the line
    // in place.
    const ids = Array.isArray(provinceIds) ? provinceIds : [];
    return [ids.length, ui._provinceNameList(ids)];
  });

/** Told only where there is such a bond to end. */
const ending =
  (hasBond: (country: Country, target: Country) => boolean, key: TextKey): Preview =>
  (effect, ui) => {
    // Both countries are resolved afresh at each preview, so the answer follows the bonds of that
    // moment. If either is missing there is no bond to test and no line.
    const country = resolveEventCountry(ui.game.gameProcessor, effect.countryId);
    const target = resolveEventCountry(ui.game.gameProcessor, effect.targetCountryId);
    return country && target && hasBond(country, target) ? between(key)(effect, ui) : [];
  };

const removeAlliance = ending(canEndAlliance, 'tooltipEffectRemovesAlliance');
/**
 * Looks in one direction only: a guarantee that the target gives to the effect's country does not
 * count.
 */
const removeGuarantee = ending(
  (country, target) => country.countriesGuaranteeingSet.has(target),
  'tooltipEffectRemovesGuarantee',
);

/**
 * Gives one to three lines. The reset itself is put first, and the alliance and the guarantee
 * follow only where they exist at present.
 */
const resetRelationsWithCountry: Preview = (effect, ui) => [
  ...between('tooltipEffectResetsRelations')(effect, ui),
  ...removeAlliance(effect, ui),
  ...removeGuarantee(effect, ui),
];

/**
 * Tells of a follow-up event only if it is found by name and has a target country. An empty title
 * gives way to the event's name, so the line has something to call it by.
 */
const triggerEvent: Preview = ({ eventName = '' }, ui) => {
  const event = ui.game.gameProcessor.gameEventProcessor.eventsByName.get(eventName);
  if (!event?.targetCountryId) return [];
  const title = ui._resolveLocalizedString(event.titleKey, event.title || eventName);
  return [['tooltipEffectWillReceive', _countrySegment(ui, event.targetCountryId), title]];
};

/**
 * An index that has no name, such as the default -1, is told with the general term. Left
 * undefined, it would cost the player the whole line.
 */
const addCasusBelli = about('tooltipEffectGainsCasusBelli', ({ casusBelliIndex = -1, targetCountryId }, ui) => {
  const name = findCasusBelliName(casusBelliIndex) ?? 'Casus Belli';
  return [name, _countrySegment(ui, targetCountryId)];
});

/**
 * The wording carries the direction, so a loss is told without its sign: -50 becomes 50 in the
 * losing text, and 50 becomes "+50" in the gaining one. An amount that is not a number counts as 0
 * and is told as a gain of "+0".
 */
const addResources: Preview = ({ countryId, amount: written, resource = '' }, ui) => {
  const amount = typeof written === 'number' ? written : 0;
  const country = _countrySegment(ui, countryId);
  const label = getResourceLabel(ui.strings, resource);
  if (amount < 0) return [['tooltipEffectLosesResources', country, -amount, label]];
  return [['tooltipEffectGainsResources', country, `+${amount}`, label]];
};

/**
 * A building type that is not found is shown as it was written. Where the province is not found
 * either, the text for a random place is used, which takes three values where the other takes
 * four.
 */
const addBuilding: Preview = ({ countryId, level = 1, buildingType = '', provinceId }, ui) => {
  const item = findBuildingItem(buildingType);
  const label = item ? buildItemName(item) : buildingType;
  const province = ui.game.gameProcessor.PROVINCES.get(provinceId);
  const values = [_countrySegment(ui, countryId), level, label];
  if (province) return [['tooltipEffectAddsBuilding', ...values, province.name]];
  return [['tooltipEffectAddsBuildingRandom', ...values]];
};

/**
 * `satisfies` makes the type check fail when an effect type is added without a preview;
 * `setVariable` is the one exception and is passed over in silence. Looking types up in a map, and
 * not in the plain object, keeps inherited names such as "constructor" from being found.
 */
const PREVIEWS = new Map<string, Preview>(
  Object.entries({
    triggerEvent,
    addCasusBelli,
    resetRelationsWithCountry,
    removeAlliance,
    removeGuarantee,
    addResources,
    addBuilding,
    setNextInvasionTarget: between('tooltipEffectTargetsForInvasion'),
    annexCountry: between('tooltipEffectAnnexes'),
    annexCountryWithCores: between('tooltipEffectAnnexesWithCores'),
    annexCountryWithCoresAndMilitary: between('tooltipEffectAnnexesWithCoresAndMilitary'),
    addGuarantee: between('tooltipEffectGuaranteesIndependence'),
    addNonAggressionPact: between('tooltipEffectFormsNonAggressionPact'),
    declareWar: between('tooltipEffectDeclaresWar'),
    formAlliance: between('tooltipEffectFormsAlliance'),
    makePeace: between('tooltipEffectMakesPeace'),
    addEmbargo: between('tooltipEffectAddsEmbargo'),
    removeEmbargo: between('tooltipEffectRemovesEmbargo'),
    makePuppet: between('tooltipEffectMakesPuppet'),
    transferPuppet: between('tooltipEffectTransfersPuppet'),
    releasePuppet: about('tooltipEffectReleasesPuppet'),
    startCivilWar: about('tooltipEffectStartsCivilWar'),
    startCustomCivilWar: about('tooltipEffectStartsCivilWar'),
    addDevastationToCountry: withPercentage('tooltipEffectAddsDevastation'),
    removeDevastationFromCountry: withPercentage('tooltipEffectRemovesDevastation'),
    gainProvinces: withProvinces('tooltipEffectGainsProvinces'),
    gainProvincesAndCores: withProvinces('tooltipEffectGainsProvincesCores'),
    addUnits: about('tooltipEffectAddsUnits', ({ unitCount = 1 }) => [numFormat(unitCount)]),
    changeIdeology: about('tooltipEffectChangesIdeology', ({ ideology }) => [ideologyName(ideology)]),
    setAiAggressiveness: about('tooltipEffectSetsAiAggressiveness', ({ amount = 0 }) => [
      numFormat(amount, { fractionDigits: 2 }),
    ]),
  } satisfies Record<Exclude<EventEffectType, 'setVariable'>, Preview>),
);

/**
 * Turns effects into finished lines in their given order. A type without a preview adds nothing.
 */
export function previewEffects(ui: UiController, effects: readonly EventEffect[]): RichTooltipSegment[][] {
  return effects
    .flatMap((effect) => PREVIEWS.get(effect.type)?.(effect, ui) ?? [])
    .flatMap(([key, ...found]) => {
      // Only undefined counts as lacking, so 0 and an empty text are kept. An annexation whose
      // target is unknown has two values of which one is left: the lengths differ and the line is
      // dropped.
      const values = found.filter((value) => value !== undefined);
      return values.length === found.length ? [segmentText(ui.strings[key], values)] : [];
    });
}
