/** The player's settings in local storage, and the checks that a stored value must pass to be believed. */

import { DEFAULT_LANGUAGE_ID, detectLanguageId, isLanguageId, type LanguageId } from '@/localisation/languageList';
import { isRecord } from '@/simulation/foundations/values';
import { clamp } from '../clamp';

const KEY_PREFIX = 'sg_1_';

export const DEFAULT_VOLUME = 0.5;

export type SettingName =
  | 'languageId'
  | 'gameDisplayName'
  | 'graphicsLevel'
  | 'maxFps'
  | 'touchDragToSelect'
  | 'touchSelectButtonPosition'
  | 'soundVolume'
  | 'musicVolume'
  | 'keyBindings'
  | 'newsFilters'
  | 'tutorialFinished'
  | 'eulaAccepted'
  | 'blockedPlayerNames'
  | 'oneTimeHintsSeen'
  | 'singleTimeAnalytics'
  | 'signInSeed'
  | 'flagCreatorSavedFlags';

/** The stored value, or null when there is none or it cannot be read. */
export function readSetting(name: SettingName): unknown {
  try {
    // Where there is no local storage at all, this gives undefined and so null. Where the browser
    // forbids access, it throws and ends in the catch.
    const stored = globalThis.localStorage?.getItem(KEY_PREFIX + name);
    // Undoes the steps of writeSetting in reverse order. Text that fails at any of them is logged
    // and counts as not stored.
    return stored ? JSON.parse(decodeURI(atob(stored))) : null;
  } catch (error) {
    console.error(error);
    return null;
  }
}

export function writeSetting(name: SettingName, value: unknown): void {
  try {
    const text: string | undefined = JSON.stringify(value);
    // Undefined and functions have no JSON text. Without this check the word "undefined" would be
    // stored, and the next read would fail on it.
    if (text === undefined) throw new TypeError(`The setting ${name} has no JSON text`);
    // btoa takes no character above 255, so encodeURI first turns the text into plain ASCII: "abc"
    // with its quotes becomes %22abc%22. A full storage throws here, and the value then lasts only
    // as long as the page.
    globalThis.localStorage?.setItem(KEY_PREFIX + name, btoa(encodeURI(text)));
  } catch (error) {
    console.error(error);
  }
}

export function loadText(name: SettingName): string {
  const stored = readSetting(name);
  return typeof stored === 'string' ? stored : '';
}

/** The language that the player has picked, else his device's. */
export function loadStartingLanguageId(): LanguageId {
  // The device's language is asked only when nothing is stored. A stored id that is unknown, such
  // as 'xx', leads to the default language instead.
  const wanted = readSetting('languageId') || detectLanguageId();
  return isLanguageId(wanted) ? wanted : DEFAULT_LANGUAGE_ID;
}

export function loadFlag(name: SettingName): boolean {
  return readSetting(name) === true;
}

export function loadChoice<Choice>(name: SettingName, allowed: readonly Choice[], fallback: Choice): Choice {
  const stored = readSetting(name);
  // Compares strictly, so a stored '30' is not the choice 30. The ?? matters: with || a valid
  // choice of 0 would turn into the fallback.
  return allowed.find((choice) => choice === stored) ?? fallback;
}

export function loadFraction(name: SettingName, fallback: number): number {
  const stored = readSetting(name);
  // A number out of range is pulled to the nearest end, so 7 becomes 1. Anything else gives the
  // fallback.
  return typeof stored === 'number' ? clamp(stored, 0, 1) : fallback;
}

export function loadPosition(name: SettingName): { x: number; y: number; isUpright: boolean } | null {
  const stored = readSetting(name);
  if (!isRecord(stored) || typeof stored.x !== 'number' || typeof stored.y !== 'number') return null;
  return { x: clamp(stored.x, 0, 1), y: clamp(stored.y, 0, 1), isUpright: stored.isUpright === true };
}

export function loadTextList(name: SettingName): string[] {
  const stored = readSetting(name);
  return Array.isArray(stored) ? stored.filter((entry) => typeof entry === 'string') : [];
}

/** The default table, overlaid by those stored entries that it knows and that are of the right kind. */
export function loadRecord<Table extends Record<string, unknown>>(name: SettingName, defaults: Table): Table {
  const stored = readSetting(name);
  const entries = isRecord(stored) ? Object.entries(stored) : [];
  // Looks at own keys only, so inherited names such as toString do not pass. For the key bindings,
  // { pause: 'KeyP', haltUnit: 3 } keeps the first entry and drops the second, as 3 is not a
  // string.
  const valid = entries.filter(([key, value]) => Object.hasOwn(defaults, key) && typeof value === typeof defaults[key]);
  return { ...defaults, ...Object.fromEntries(valid) };
}
