/*
 * Declares the `$` properties for the type checker and sets them on the app when the plugin is
 * installed. The two lists must agree, since a declaration alone creates nothing. Store and bus
 * are shared, but each installation makes its own keyboard manager.
 */
import type { Plugin } from 'vue';
import type { StringTable } from '@/localisation/StringTable';
import { buildItemIconUrl } from '../assets/iconUrls';
import { type EventBus, globalEvents } from '../bus/bus';
import { numFormat } from '../formatting/numFormat';
import { KeyboardManager } from '../keys/KeyboardManager';
import { type Store, store } from '../store/store';

declare module 'vue' {
  interface ComponentCustomProperties {
    $store: Store;
    /** The texts of the current language. */
    readonly $strings: StringTable;
    $globalEvents: EventBus;
    $keyboardManager: KeyboardManager;
    $numFormat: typeof numFormat;
    $buildItemIconUrl: typeof buildItemIconUrl;
  }
}

/** Gives every component the services above. Component tests install it too. */
export const appGlobals: Plugin = (app) => {
  const keyboardManager = new KeyboardManager(store, globalEvents);
  app.onUnmount(() => keyboardManager.destroy());
  Object.assign(app.config.globalProperties, {
    $store: store,
    $globalEvents: globalEvents,
    $keyboardManager: keyboardManager,
    $numFormat: numFormat,
    $buildItemIconUrl: buildItemIconUrl,
  });
  // A getter, because a value copied at installation would keep the old texts after
  // `localizedStrings` is replaced.
  Object.defineProperty(app.config.globalProperties, '$strings', { get: () => store.state.localizedStrings });
};
