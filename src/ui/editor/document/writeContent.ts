// The editor's state and the map's data become the content of a scenario document. It shares no record with either.
import type { EditorCountryData, EditorExportData, EditorFormableData, Territory } from '@/app/snapshots/editor';
import { EFFECTS, type EffectField, isEffectType } from '@/rules/events/effects';
import { numberToHexString } from '@/simulation/maths/colorUtils';
import type { EventEffectType, ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { readNumber } from '@/simulation/scenario/readers';
import type { EditorEffect, EditorEvent } from '../events/EditorEvent';
import type { RelationLists } from '../relations/relationKinds';

/** A scenario document but for its settings. */
export interface ScenarioContent extends RelationLists {
  countries: ScenarioCountry[];
  buildings: EditorExportData['buildings'];
  events: EditorEvent[];
  formableCountries: ScenarioCountry[];
}

/**
 * Met by the editor component itself, which the saving mixin passes in whole.
 */
interface EditedContent extends RelationLists {
  countries: EditorCountryData[];
  formableCountries: EditorFormableData[];
  events: EditorEvent[];
}

/** Plain data, free of the screen's reactive wrappers and of fields without a value. */
const plainCopy = <T>(data: T): T => JSON.parse(JSON.stringify(data));

/**
 * Buildings and the land of ordinary countries come from the map's export, the rest from the
 * editor; formable countries carry their own province lists. The helpers may hand over shared
 * lists and undefined fields, because the JSON round trip at the end separates the lists and drops
 * the fields.
 */
export function writeContent(
  edited: EditedContent,
  { countryProvinces, buildings }: EditorExportData,
): ScenarioContent {
  // A country that the map lists no land for finds undefined here, which writeTerritory turns into
  // two empty lists.
  const territories = new Map(countryProvinces.map((territory) => [territory.id, territory]));
  const { wars, alliances, nonAggressionPacts, guarantees, embargoes, puppets } = edited;
  return plainCopy({
    countries: edited.countries.map((country) => writeCountry(country, territories.get(country.id))),
    buildings,
    wars,
    alliances,
    nonAggressionPacts,
    guarantees,
    embargoes,
    puppets,
    events: edited.events.map(writeEvent),
    formableCountries: edited.formableCountries.map((formable) => ({
      ...writeIdentity({ ...formable, nameOverrideKey: null }),
      ...writeTerritory(formable),
    })),
  });
}

/**
 * The || turns null and '' alike into undefined, so an empty baseName leaves no key in the written
 * document.
 */
function writeIdentity(country: EditorCountryData): ScenarioCountry {
  return {
    id: country.id,
    name: country.name,
    nameKey: country.nameKey || undefined,
    nameOverrideKey: country.nameOverrideKey || undefined,
    baseName: country.baseName || undefined,
    adjName: country.adjName || undefined,
    landColor: numberToHexString(country.landColor),
    ideology: country.ideology,
    flagData: country.flagData,
  };
}

function writeTerritory({ provincesIdList = [], coreProvinceIdList = [] }: Partial<Territory> = {}): Territory {
  return { provincesIdList, coreProvinceIdList };
}

/**
 * aiAggressiveness uses ?? and not ||, because 0 is a real value that has to be kept; null becomes
 * undefined and drops out.
 */
function writeCountry(country: EditorCountryData, territory: Territory | undefined): ScenarioCountry {
  return {
    ...writeIdentity(country),
    population: country.population,
    economy: country.economy,
    militaryIndustry: country.militaryIndustry,
    aiAggressiveness: country.aiAggressiveness ?? undefined,
    ...writeTerritory(territory),
  };
}

/**
 * Effects come out as a list on the event and on each choice, even when there were none. Missing
 * choices stay undefined and vanish in the copy.
 */
function writeEvent(event: EditorEvent): EditorEvent {
  const withCleanEffects = <Holder extends { effects?: EditorEffect[] }>(holder: Holder): Holder => ({
    ...holder,
    effects: holder.effects?.map(cleanEffect) ?? [],
  });
  return { ...withCleanEffects(event), choices: event.choices?.map(withCleanEffects) };
}

/** What is written for a field that the author has left out. */
const EFFECT_DEFAULTS: Partial<Record<EventEffectType, EditorEffect>> = {
  addResources: { amount: 0 },
  gainProvinces: { provinceIds: [] },
  gainProvincesAndCores: { provinceIds: [] },
  addBuilding: { level: 1 },
  addUnits: { unitCount: 1 },
  startCivilWar: { displayName: '', supportPercentage: 50 },
  startCustomCivilWar: { supportPercentage: 50 },
};

/** Only the fields of its type: neither what the form merely shows nor the leftovers of a type chosen earlier. */
export function cleanEffect(effect: EditorEffect): EditorEffect {
  const { type } = effect;
  // A type that the rules do not know has no field list to filter by, so all its fields are kept.
  if (!isEffectType(type)) return { ...effect };
  const sound: EditorEffect = {
    ...effect,
    amount: readNumber(effect.amount),
    displayName: effect.displayName?.trim(),
    provinceId: effect.provinceId || undefined,
    flagData: effect.flagData || undefined,
  };
  const defaults = EFFECT_DEFAULTS[type] ?? {};
  // The ?? fills in only what is missing: for addUnits, an absent unitCount becomes 1, but 0 stays
  // 0. Default lists such as provinceIds are the table's own arrays, so a caller that does not
  // copy the result must not change them.
  const written = (field: EffectField) => (field in defaults ? (sound[field] ?? defaults[field]) : sound[field]);
  return { type, ...Object.fromEntries(EFFECTS[type].fields.map((field) => [field, written(field)])) };
}
