// Mods are scripts that the desktop shell names. They all run before the interface mounts.
import type { App } from 'vue';
import { type EnabledMod, getDesktopBridge } from '../shells/desktopBridge';
import type { Store } from '../store/store';
import type { ModTables } from './modApi';

/** The tables hold the whole game and both its libraries, so they are fetched only when a mod is enabled. */
type FetchTables = () => Promise<Omit<ModTables, 'app'>>;

let loading = Promise.resolve();

/** Always resolves, also after failures. */
export function loadMods(store: Store, app: App | null, fetchTables: FetchTables): Promise<void> {
  loading = loadEnabledMods(store, app, fetchTables).catch((error) =>
    console.error('[mods] Loading the mods failed:', error),
  );
  return loading;
}

export const whenModsLoaded = () => loading;

/** Servers, the lobby and saved games compare the hash to tell whether two players run the same mods. */
export async function commitModInfo(store: Store): Promise<void> {
  const bridge = getDesktopBridge();
  if (!bridge?.getModHash) return;
  store.commit('modHash', await bridge.getModHash());
  store.commit('modNames', (await bridge.getModNames?.()) ?? []);
}

async function loadEnabledMods(store: Store, app: App | null, fetchTables: FetchTables): Promise<void> {
  const mods = await getDesktopBridge()?.getEnabledModsScriptUrls?.();
  if (!mods?.length) return;
  const [modApi, tables] = await Promise.all([import('./modApi'), fetchTables()]);
  modApi.installModGlobal(store, { ...tables, app });
  for (const mod of mods) {
    modApi.setModBaseUrl(mod.scriptUrl);
    await importScript(mod);
  }
  modApi.closeModRegistration();
}

async function importScript({ name, scriptUrl }: EnabledMod): Promise<void> {
  try {
    await import(/* @vite-ignore */ scriptUrl);
    console.log(`[mods] Loaded "${name}"`);
  } catch (error) {
    console.error(`[mods] Failed to load "${name}" from ${scriptUrl}:`, error);
  }
}
