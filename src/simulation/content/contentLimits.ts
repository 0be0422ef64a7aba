/** Limits of what players write. Lengths count UTF-16 code units. */
export const contentLimits = {
  DISPLAY_NAME_MAX: 30,
  SHORT_DESCRIPTION_MAX: 80,
  LONG_DESCRIPTION_MAX: 500,
  AUTHOR_NAME_MAX: 50,
  COUNTRY_NAME_MAX: 50,
  EVENT_NAME_MAX: 50,
  EVENT_LABEL_KEY_MAX: 80,
  EVENT_TITLE_MAX: 60,
  EVENT_DESCRIPTION_MAX: 1000,
  EVENT_CHOICE_TEXT_MAX: 60,
  EVENT_VARIABLE_NAME_MAX: 50,
  EVENT_VARIABLE_VALUE_MAX: 50,
  FLAG_ASSET_NAME_MAX: 80,
  COUNTRIES_MAX: 3000,
  FORMABLE_COUNTRIES_MAX: 2000,
  PROVINCES_PER_COUNTRY_MAX: 10000,
  BUILDINGS_PER_TYPE_MAX: 20000,
  BUILDING_LEVEL_MAX: 20,
  EVENT_ADD_UNITS_MAX: 100,
  WARS_MAX: 2000,
  ALLIANCES_MAX: 2000,
  GUARANTEES_MAX: 2000,
  EMBARGOES_MAX: 2000,
  PUPPETS_MAX: 2000,
  NON_AGGRESSION_PACTS_MAX: 2000,
  EVENTS_MAX: 1000,
  EVENT_CONDITIONS_MAX: 30,
  EVENT_EFFECTS_MAX: 50,
  EVENT_CHOICES_MAX: 10,
  EVENT_TARGET_COUNTRIES_MAX: 100,
  DEPTH_MAX: 32,
} as const;

/**
 * Source text for a regular expression that needs the `u` flag, without which `\p{L}` is no letter
 * class. The anchors make it cover the whole value, and an empty one fails.
 */
export const IDENTIFIER_PATTERN = '^[\\p{L}\\p{M}\\p{N}_-]+$';

/** Keeps letters, marks, digits, underscores and hyphens. */
export function sanitizeIdentifier(value: unknown): string {
  // Null and undefined become an empty string, which the pattern above rejects. NFC comes first so
  // that a letter typed with a separate accent ends as the same identifier as its composed form.
  return String(value ?? '')
    .normalize('NFC')
    .replace(/[^\p{L}\p{M}\p{N}_-]/gu, '');
}
