// Mods are scripts that the desktop shell names. They all run before the interface mounts.
import type { App } from 'vue';
import { hashTexts } from '@/simulation/maths/hash';
import { showLoadingText } from '../page/loadingText';
import { type EnabledMod, getDesktopBridge } from '../shells/desktopBridge';
import type { Store } from '../store/store';
import type { ModTables } from './modApi';

/** The tables hold the whole game and both its libraries, so they are fetched only when a mod is enabled. */
type FetchTables = () => Promise<Omit<ModTables, 'app'>>;

const PATIENCE_MS = 5000;

let loading = Promise.resolve();
const failedMods: string[] = [];

/** Always resolves, also after failures. */
export function loadMods(store: Store, app: App | null, fetchTables: FetchTables): Promise<void> {
  loading = loadEnabledMods(store, app, fetchTables).catch((error) =>
    console.error('[mods] Loading the mods failed:', error),
  );
  return loading;
}

export const whenModsLoaded = () => loading;

/**
 * Servers, the lobby and saved games compare the hash to tell whether two players run the same mods. A mod that has failed
 * in one player's copy only gives him another world, and so another hash.
 */
export async function commitModInfo(store: Store): Promise<void> {
  const bridge = getDesktopBridge();
  if (!bridge?.getModHash) return;
  const [hash] = await Promise.all([bridge.getModHash(), loading]);
  const isWhole = hash === null || failedMods.length === 0;
  store.commit('modHash', isWhole ? hash : hashTexts([hash, ...failedMods]).toString(16));
  store.commit('modNames', (await bridge.getModNames?.()) ?? []);
}

async function loadEnabledMods(store: Store, app: App | null, fetchTables: FetchTables): Promise<void> {
  const mods = await getDesktopBridge()?.getEnabledModsScriptUrls?.();
  if (!mods?.length) return;
  const [modApi, tables] = await Promise.all([import('./modApi'), fetchTables()]);
  modApi.installModGlobal(store, { ...tables, app });
  for (const mod of mods) {
    modApi.setModBaseUrl(mod.scriptUrl);
    await importScript(mod, store);
  }
  modApi.closeModRegistration();
}

async function importScript({ name, scriptUrl }: EnabledMod, store: Store): Promise<void> {
  const slowness = setTimeout(() => {
    console.warn(`[mods] Still loading "${name}" from ${scriptUrl}`);
    showLoadingText(`${store.state.localizedStrings.loadingScreenText} ${name}`);
  }, PATIENCE_MS);
  try {
    await import(/* @vite-ignore */ scriptUrl);
    console.log(`[mods] Loaded "${name}"`);
  } catch (error) {
    failedMods.push(name);
    console.error(`[mods] Failed to load "${name}" from ${scriptUrl}:`, error);
  }
  clearTimeout(slowness);
}
