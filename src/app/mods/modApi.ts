// `Kestrova`, the one global through which mods reach the game. docs/mods.md describes it to their authors.

import htm from 'htm';
import type * as Vue from 'vue';
import { gameConfig } from '@/simulation/config/gameConfig';
import { unitCategories } from '@/simulation/kinds';
import { modPresence } from '@/simulation/registries';
import { gameVersion } from '@/simulation/version';
import type { Store } from '../store/store';
import { dispatchModEvent, getAttachedClientGame, off, on } from './modEvents';
import { queueSpareModels } from './modTextures';
import { registerBuildingType, registerUnitType } from './registration/buildItems';
import { registerLocalizedStrings, registerSettingsSection, registerTexture } from './registration/looks';
import { registerActionType, registerEconomyAiAction, registerResource } from './registration/rules';
import { lockRegistration } from './registration/window';

export { setModBaseUrl } from './registration/window';

const API_VERSION = 1;

/** What the layers above this one hand to mods. The keys are the interface: a class's own name is minified. */
export interface ModTables {
  classes: object;
  modules: object;
  components: object;
  unitSpriteClasses: { UnitSprite: { prototype: object } };
  rendererLibrary: object;
  interfaceLibrary: typeof Vue | null;
  app: Vue.App | null;
}

/**
 * Must run before the first mod script, which finds its entries here. Whatever can change later is
 * a getter, read afresh at each access: no game need be attached while the mods load, and the hash
 * is committed only after they have. The freeze is shallow: entries cannot be replaced, but the
 * contents of gameConfig can still be changed.
 */
export function installModGlobal(store: Store, tables: ModTables): void {
  const { interfaceLibrary, unitSpriteClasses } = tables;
  const Kestrova = Object.freeze({
    apiVersion: API_VERSION,
    gameVersion,
    get modHash() {
      return store.state.modHash;
    },
    get clientGame() {
      return getAttachedClientGame();
    },
    // Null both without an attached game and when that game has no local server.
    get serverGame() {
      return getAttachedClientGame()?.getLocalServerGame() ?? null;
    },
    get gameProcessor() {
      return getAttachedClientGame()?.gameProcessor ?? null;
    },
    gameConfig,
    get localizedStrings() {
      return store.state.localizedStrings;
    },
    registerLocalizedStrings,
    unitCategories: Object.freeze(unitCategories),
    // Wrapped to supply the sprite base class, against which a mod's spriteClass is checked.
    registerUnitType: (definition: unknown) => registerUnitType(definition, unitSpriteClasses.UnitSprite),
    registerTexture,
    registerResource,
    registerBuildingType,
    registerEconomyAiAction,
    registerActionType,
    registerSettingsSection,
    rendererLibrary: tables.rendererLibrary,
    unitSpriteClasses,
    classes: tables.classes,
    modules: tables.modules,
    components: tables.components,
    interfaceLibrary,
    html: interfaceLibrary && htm.bind(interfaceLibrary.h),
    app: tables.app,
    store,
    get globalEvents() {
      return getAttachedClientGame()?.$globalEvents ?? null;
    },
    deterministicRandom,
    on,
    off,
  });
  // Mod scripts are imported by URL and share no module with the game, so they reach it by this
  // bare global name.
  Object.assign(globalThis, { Kestrova });
  modPresence.isAnyEnabled = true;
}

/** A draw from the tick's own generator: every player's page has to make the same ones. */
function deterministicRandom(): number {
  // Throws without a game instead of falling back to something like Math.random, which would give
  // each page different numbers.
  const game = getAttachedClientGame();
  if (!game) throw new Error('Kestrova.deterministicRandom needs a game');
  return game.gameProcessor.random.quick();
}

/**
 * Called once the last mod script has finished or failed. The lock comes first, so an onModsLoaded
 * handler can no longer add units or buildings. The spare models come after all the mods' own
 * pictures, because a model whose name is already queued is skipped.
 */
export function closeModRegistration(): void {
  lockRegistration();
  queueSpareModels();
  dispatchModEvent('onModsLoaded');
}
