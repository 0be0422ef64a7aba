/*
 * Keeps the flag editor's slots in the settings. Writing stores the list as it is; reading
 * rebuilds each flag and returns a list of fixed length, whatever was stored.
 */
import { readSetting, writeSetting } from '@/app/store/settings';
import type { FlagData } from '@/simulation/countries/FlagData';
import { isRecord } from '@/simulation/foundations/values';

const SLOT_COUNT = 22;

export type FlagSlots = (FlagData | null)[];

/**
 * Checks field by field, so one wrong value becomes null without costing the rest of the flag. An
 * empty name counts as none.
 */
function toFlag(stored: unknown): FlagData | null {
  if (!isRecord(stored)) return null;
  const color = (value: unknown) => (typeof value === 'number' ? value : null);
  const name = (value: unknown) => (typeof value === 'string' && value !== '' ? value : null);
  return {
    firstColor: color(stored.firstColor),
    secondColor: color(stored.secondColor),
    thirdColor: color(stored.thirdColor),
    fourthColor: color(stored.fourthColor),
    underIconName: name(stored.underIconName),
    iconName: name(stored.iconName),
    overIconName: name(stored.overIconName),
    historicalFlagName: name(stored.historicalFlagName),
  };
}

export function readSavedFlags(): FlagSlots {
  const stored = readSetting('flagCreatorSavedFlags');
  // Slots beyond a short list read as undefined and become null; entries after the 22nd are
  // ignored.
  return Array.from({ length: SLOT_COUNT }, (_, slot) => (Array.isArray(stored) ? toFlag(stored[slot]) : null));
}

export function writeSavedFlags(slots: FlagSlots): void {
  writeSetting('flagCreatorSavedFlags', slots);
}
