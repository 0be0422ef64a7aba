import { findText, type StringTable, type TextKey } from './StringTable';
import english from './texts/en.json';

const KEYS_WITH_DEFAULT = [
  'techEffect_armorPiercing',
  'techEffect_airAttack',
  'techEffect_armor',
  'battleUnitTooltipDamageReduction',
  'battleUnitTooltipEntrenchment',
  'formableTooltipTitleProclaim',
  'formableTooltipTitlePuppet',
  'formableTooltipProclaimNeed',
  'formableTooltipPuppetNeed',
  'formableTooltipMissingProvinces',
  'demolishBuildings',
  'nationsProclaim',
  'nationsEstablishPuppets',
  'nationsConfirmProclaim',
  'nationsConfirmPuppet',
  'confirmYes',
  'confirmCancel',
] as const satisfies TextKey[];

export type KeyWithDefault = (typeof KEYS_WITH_DEFAULT)[number];

/** Copied before any mod runs, since a mod can empty an English text too. */
const DEFAULTS = new Map<string, string>(KEYS_WITH_DEFAULT.map((key) => [key, english[key]]));

/** No language falls back to another, but for these few texts, which are never left empty. */
export function findTextOrDefault(strings: StringTable, key: string): string | undefined {
  return findText(strings, key) ?? DEFAULTS.get(key);
}
