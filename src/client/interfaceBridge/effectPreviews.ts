// What a story's choice will do, told line by line before the player makes it.
import { buildItemName, findCasusBelliName, ideologyName } from '@/app/formatting/names';
import { numFormat } from '@/app/formatting/numFormat';
import type { CountryLook } from '@/app/snapshots/CountryUiData';
import type { RichTooltipSegment } from '@/app/snapshots/tooltips';
import { fillText, segmentText } from '@/localisation/placeholders';
import type { TextKey } from '@/localisation/StringTable';
import { getResourceLabel } from '@/rules/events/changeableResources';
import { findBuildingItem } from '@/simulation/provinces/buildings';
import type { EventEffect, EventEffectType } from '@/simulation/scenario/MapConfiguration';
import type { UiController } from './UiController';

type Value = string | number | CountryLook;
/** A text and the values of its placeholders. */
type Line = [key: TextKey, ...values: Value[]];
type Preview = (effect: EventEffect, ui: UiController) => Line[];

/** Fallen countries too: an event can bring them back. */
function _countrySegment(ui: UiController, countryId: number | undefined): Value {
  const country = ui.game.gameProcessor.resolveCountry(countryId);
  return country ? ui.getCountryUiData(country) : fillText(ui.strings.countryFallback, String(countryId));
}

/** A line that begins with the effect's country. */
const about =
  (key: TextKey, details: (effect: EventEffect, ui: UiController) => Value[] = () => []): Preview =>
  (effect, ui) => [[key, _countrySegment(ui, effect.countryId), ...details(effect, ui)]];

const between = (key: TextKey) => about(key, ({ targetCountryId }, ui) => [_countrySegment(ui, targetCountryId)]);
const withPercentage = (key: TextKey) => about(key, ({ amount = 0 }) => [Math.round(100 * amount)]);
const withProvinces = (key: TextKey) =>
  about(key, ({ provinceIds }, ui) => {
    const ids = Array.isArray(provinceIds) ? provinceIds : [];
    return [ids.length, ui._provinceNameList(ids)];
  });

/** Told only where there is such a bond to end. */
const ending =
  (bonds: 'countriesAlliedWithSet' | 'countriesGuaranteeingSet', key: TextKey): Preview =>
  (effect, ui) => {
    const { COUNTRIES } = ui.game.gameProcessor;
    const target = COUNTRIES.get(effect.targetCountryId);
    return target && COUNTRIES.get(effect.countryId)?.[bonds].has(target) ? between(key)(effect, ui) : [];
  };

const removeAlliance = ending('countriesAlliedWithSet', 'tooltipEffectRemovesAlliance');
const removeGuarantee = ending('countriesGuaranteeingSet', 'tooltipEffectRemovesGuarantee');

const resetRelationsWithCountry: Preview = (effect, ui) => [
  ...between('tooltipEffectResetsRelations')(effect, ui),
  ...removeAlliance(effect, ui),
  ...removeGuarantee(effect, ui),
  ...removeGuarantee({ ...effect, countryId: effect.targetCountryId, targetCountryId: effect.countryId }, ui),
];

const triggerEvent: Preview = ({ eventName = '' }, ui) => {
  const event = ui.game.gameProcessor.gameEventProcessor.eventsByName.get(eventName);
  if (!event?.targetCountryId) return [];
  const title = ui._resolveLocalizedString(event.titleKey, event.title || eventName);
  return [['tooltipEffectWillReceive', _countrySegment(ui, event.targetCountryId), title]];
};

const addCasusBelli = about('tooltipEffectGainsCasusBelli', ({ casusBelliIndex = -1, targetCountryId }, ui) => {
  const name = findCasusBelliName(casusBelliIndex) ?? 'Casus Belli';
  return [name, _countrySegment(ui, targetCountryId)];
});

const addResources: Preview = ({ countryId, amount: written, resource = '' }, ui) => {
  const amount = typeof written === 'number' ? written : 0;
  const country = _countrySegment(ui, countryId);
  const label = getResourceLabel(ui.strings, resource);
  if (amount < 0) return [['tooltipEffectLosesResources', country, -amount, label]];
  return [['tooltipEffectGainsResources', country, `+${amount}`, label]];
};

const addBuilding: Preview = ({ countryId, level = 1, buildingType = '', provinceId }, ui) => {
  const item = findBuildingItem(buildingType);
  const label = item ? buildItemName(item) : buildingType;
  const province = ui.game.gameProcessor.PROVINCES.get(provinceId);
  const values = [_countrySegment(ui, countryId), level, label];
  if (province) return [['tooltipEffectAddsBuilding', ...values, province.name]];
  return [['tooltipEffectAddsBuildingRandom', ...values]];
};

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

export function previewEffects(ui: UiController, effects: readonly EventEffect[]): RichTooltipSegment[][] {
  return effects
    .flatMap((effect) => PREVIEWS.get(effect.type)?.(effect, ui) ?? [])
    .map(([key, ...values]) => segmentText(ui.strings[key], values));
}
