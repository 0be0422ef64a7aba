// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { Store } from '../store/store';

const tables = {
  classes: {},
  modules: {},
  components: {},
  unitSpriteClasses: { UnitSprite: { prototype: {} } },
  rendererLibrary: {},
  interfaceLibrary: null,
};

/** A page of its own, with one mod, and the same hash from the shell as everybody. */
async function openPage(script: string) {
  // The loading promise and the list of failed mods live at module level. A fresh import gives
  // each page its own, or one page's failure would alter the next one's hash.
  vi.resetModules();
  const { loadMods, commitModInfo } = await import('./modLoader');
  const desktopBridge = {
    getEnabledModsScriptUrls: async () => [{ name: 'Marines', scriptUrl: `data:text/javascript,${script}` }],
    getModHash: async () => 'ab12',
  };
  Object.assign(window, { desktopBridge });
  const store = new Store();
  loadMods(store, null, async () => tables);
  // The promise is wrapped in an object because an async function would otherwise wait for it, and
  // with a mod that never ends it never resolves.
  return { store, infoCommitted: commitModInfo(store) };
}

async function hashAfter(script: string): Promise<string | null> {
  const { store, infoCommitted } = await openPage(script);
  await infoCommitted;
  return store.state.modHash;
}

it('a mod that fails in one copy only gives that player another hash', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const failing = await hashAfter('throw 1');
  expect(await hashAfter('0')).toBe('ab12');
  expect(failing).toMatch(/^[0-9a-f]+$/);
  expect(failing).not.toBe('ab12');
  // Only the mod's name enters the hash, not the error, so two copies that fail differently still
  // match.
  expect(await hashAfter('throw 2')).toBe(failing);
});

it('a mod that never ends loading is named on the screen', async () => {
  // Faked before the page opens, so that the loader's patience timer is a fake one and can be run
  // at once.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  document.body.innerHTML = '<div id="first_loading_text">Loading...</div>';
  await openPage('await new Promise(() => {})');
  // The loader sets its timer only after its own imports, which take real time.
  await vi.waitUntil(() => vi.getTimerCount() > 0, 30_000);
  vi.runAllTimers();
  vi.useRealTimers();
  expect(document.body.textContent).toBe('Loading... Marines');
});
