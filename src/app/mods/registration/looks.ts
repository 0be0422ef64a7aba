// Texts, free pictures and sections of the settings.
import { LANGUAGES } from '@/localisation/languages';
import { isRecord } from '@/simulation/foundations/values';
import { registerTextureHandle, type TextureHandle } from '../modTextures';
import { getModSettingsSections, type SettingsSection } from '../settingsSections';
import { Checks, fieldsOf, isName } from './Checks';
import { resolveModPath } from './window';

/** The one entry that works at any time. */
export function registerLocalizedStrings(strings: unknown): void {
  if (!isRecord(strings)) {
    throw new TypeError('Kestrova.registerLocalizedStrings needs an object like { en: { key: "text" } }');
  }
  // Each language stands alone: an unknown id is warned about and skipped, and the others still
  // take effect.
  for (const [id, table] of Object.entries(strings)) {
    const language = LANGUAGES.find((known) => known.id === id);
    // Values that are not text are dropped without a warning, and a table that is no object counts
    // as empty.
    const texts = Object.entries(fieldsOf(table)).filter(([, text]) => typeof text === 'string');
    // Merged into the language's own table: a key that exists is overwritten, the rest stay.
    if (language) Object.assign(language.strings, Object.fromEntries(texts));
    else console.warn(`[mods] Skipping strings for unknown language "${id}"`);
  }
}

/**
 * Returns at once with a handle whose texture is still null, so a mod should keep the handle and
 * read the texture later.
 */
export function registerTexture(path: unknown): TextureHandle {
  if (!isName(path)) throw new TypeError('Kestrova.registerTexture needs the path of an image in the mod folder');
  const url = resolveModPath(path);
  if (url) return registerTextureHandle(url);
  throw new TypeError('Kestrova.registerTexture must be called at the top of main.js, while the mods are loading');
}

export function registerSettingsSection(definition: unknown): void {
  const check: Checks = new Checks('registerSettingsSection', 'settings sections');
  // Only the form of the key is checked, so its text may be registered afterwards.
  if (!isName(fieldsOf(definition).titleKey)) check.refuse('titleKey must be the key of a localized string');
  if (!hasComponent(definition)) check.refuse('component must be a component of Kestrova.interfaceLibrary');
  getModSettingsSections().push(definition);
}

/**
 * Vue components can be objects or functions, so both pass.
 */
function hasComponent(definition: unknown): definition is SettingsSection {
  const { component } = fieldsOf(definition);
  return isRecord(component) || typeof component === 'function';
}
