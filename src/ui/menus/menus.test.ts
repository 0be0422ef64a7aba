// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Component, h } from 'vue';
import { globalEvents } from '@/app/bus/bus';
import { appGlobals } from '@/app/components/globals';
import type { SaveMetadata } from '@/app/storage/SaveMetadata';
import { saveManager } from '@/app/storage/saveManager';
import { store } from '@/app/store/store';
import { createInitialState } from '@/app/store/storeState';
import type { SavedGameState } from '@/server/session';
import HistoricalTimeDisplay from '../hud/historicalTimeDisplay.vue';
import SaveGameMenu from './saves/saveGameMenu.vue';
import GameEscMenu from './session/gameEscMenu.vue';
import GlobalScreens from './session/globalScreens.vue';
import SettingsMenu from './settings/SettingsMenu.vue';

let screen: VueWrapper;
/**
 * What the interface has asked for, in order. The speed at which the game really runs is in the
 * store, and changes here only through `runAt` or a reset.
 */
let requestedSpeeds: number[];

/**
 * Mounts the components side by side under one parent, so that they meet only through the store,
 * the event bus and the keyboard, as the tests need. Turning the transition stub off keeps Vue's
 * real transitions.
 */
function show(...components: Component[]): void {
  const page = {
    render: () =>
      h(
        'div',
        components.map((component) => h(component)),
      ),
  };
  screen = mount(page, { attachTo: document.body, global: { plugins: [appGlobals], stubs: { transition: false } } });
}

async function click(text: string): Promise<void> {
  const button = screen.findAll('.standard_button').find((candidate) => candidate.text().includes(text));
  // Without this a renamed button would fail later, with an error that does not say which one was
  // sought.
  if (!button) throw new Error(`No button says "${text}"`);
  await button.trigger('click');
  await flushPromises();
}

async function press(code: string): Promise<void> {
  // Sent from the body and bubbling, so that listeners on the document or the window hear it. The
  // code also stands in for the key, so a letter arrives as "KeyD" and not as "d".
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: code, code, bubbles: true }));
  await flushPromises();
}

/**
 * Plays the part of the simulation, which answers an order by changing the real speed. Nothing
 * else does so here, so a test decides when an order arrives, or that it never does.
 */
async function runAt(speed: number): Promise<void> {
  store.commit('gameSpeed', speed);
  await flushPromises();
}

enableAutoUnmount(afterEach);
beforeEach(() => {
  localStorage.clear();
  // The store is shared by all tests, so a fresh state is copied over it before the components of
  // a test are mounted.
  Object.assign(store.state, createInitialState(), { isGameVisible: true, gameSpeed: 3 });
  store.commit('gameSession', { isSingleplayer: true });
  requestedSpeeds = [];
  // Vitest runs a function returned from `beforeEach` as cleanup after the test, hence the
  // `return`.
  return globalEvents.$onEach({ 'click-game-speed-change': (speed) => requestedSpeeds.push(speed) });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the pause menu', () => {
  beforeEach(() => show(GameEscMenu, SettingsMenu, HistoricalTimeDisplay));

  it('holds a single-player game through its detours and resumes it at its speed', async () => {
    await press('Escape');
    // Answers the menu's order to pause.
    await runAt(0);
    await click('Settings');
    await press('Escape');
    expect(screen.text()).toContain('Exit to Menu');
    // Neither opening the settings nor leaving them for the pause menu may send an order; only
    // closing the menu itself does.
    expect(requestedSpeeds).toEqual([0]);
    await press('Escape');
    expect(requestedSpeeds).toEqual([0, 3]);
  });

  it('pauses again when an order to resume was still on its way', async () => {
    await runAt(0);
    await press('Escape');
    // The player had paused before opening the menu, so the menu had nothing to ask for. When the
    // late resume starts the game under the open menu, it has to order the pause itself, and then
    // it also owes the resume.
    await runAt(3);
    expect(requestedSpeeds).toEqual([0]);
    await runAt(0);
    await press('Escape');
    expect(requestedSpeeds).toEqual([0, 3]);
  });

  it('leaves a multiplayer game running', async () => {
    store.commit('gameSession', { isSingleplayer: false });
    await press('Escape');
    await press('Escape');
    expect(requestedSpeeds).toEqual([]);
  });

  it('does not end a pause of the player, even after it was left without resuming', async () => {
    await press('Escape');
    await runAt(0);
    // Closes the menu without an order to resume. The pause that the menu made must be forgotten
    // here, or the next closing would end the pause that the player makes two lines below.
    globalEvents.$emit('close-esc-menu');
    await runAt(3);
    await runAt(0);
    await press('Escape');
    await press('Escape');
    expect(requestedSpeeds).toEqual([0]);
  });
});

describe('the speed control', () => {
  beforeEach(() => show(HistoricalTimeDisplay));
  const showsPause = () => screen.get('.pause_button').attributes('aria-pressed') === 'true';

  it('goes back to the real speed when its order is ignored', async () => {
    vi.useFakeTimers();
    // No `runAt` answers this click. The button shows the ordered pause at once, and gives it up
    // within two seconds because the store still says 3.
    await screen.get('.pause_button').trigger('click');
    expect(showsPause()).toBe(true);
    await vi.advanceTimersByTimeAsync(2000);
    expect(showsPause()).toBe(false);
  });

  it('resumes at the speed that the player chose, not one that a card imposed', async () => {
    store.commit('notificationSpeedControlActive', true);
    await runAt(1);
    await runAt(0);
    // The game ran at 1 while a notification controlled the speed, so that 1 must not be
    // remembered.
    expect(store.state.speedBeforePause).toBe(3);
    await screen.get('[aria-label="4"]').trigger('click');
    globalEvents.$emit('keyboard-toggle-pause');
    // Choosing a speed and then toggling the pause comes to a single order, at the chosen speed.
    expect(requestedSpeeds).toEqual([4]);
  });
});

it('the settings bind the next key, but take Escape as "never mind"', async () => {
  show(SettingsMenu);
  globalEvents.$emit('open-settings-menu');
  await flushPromises();
  await click('Space');
  await press('Escape');
  // Finding the button by its old label again proves that Escape left the binding alone.
  await click('Space');
  await press('');
  await press('KeyD');
  // The binding was complete with the key before, so this one must change nothing.
  await press('KeyX');
  expect(store.state.keyBindings).toMatchObject({ pause: 'KeyD', selectOneUnit: '' });
});

describe('the save menu', () => {
  beforeEach(() => {
    // Keeps the errors that the failing requests below may log out of the test output.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    show(SaveGameMenu);
  });

  it('does not take a list that cannot be read for an empty one', async () => {
    // Only the first reading fails; the retry gets a list that is truly empty, so the two messages
    // can be told apart.
    vi.spyOn(saveManager, 'listSaves').mockRejectedValueOnce(new Error('disk on fire')).mockResolvedValue([]);
    globalEvents.$emit('open-load-menu');
    await flushPromises();
    expect(screen.text()).toContain('disk on fire');
    expect(screen.text()).not.toContain('No saved games found.');
    await click('Try Again');
    expect(screen.text()).toContain('No saved games found.');
  });

  it('gives up a game that is still being read when it is closed', async () => {
    // Set anew by each call of `loadSave`, so the test chooses the moment at which the latest
    // reading ends.
    let finishReading = () => {};
    const reading = () =>
      new Promise<SavedGameState>((resolve) => {
        finishReading = () => resolve({} as SavedGameState);
      });
    vi.spyOn(saveManager, 'listSaves').mockResolvedValue([{ saveName: 'france', title: 'France' } as SaveMetadata]);
    vi.spyOn(saveManager, 'loadSave').mockImplementation(reading);
    const onLoad = vi.fn();
    globalEvents.$on('load-game', onLoad);
    // The closed round comes first because the calls add up: none after it, one after the second.
    // That also shows that an abandoned reading does not block the next.
    for (const isClosed of [true, false]) {
      globalEvents.$emit('open-load-menu');
      await flushPromises();
      await click('France');
      if (isClosed) await press('Escape');
      finishReading();
      await flushPromises();
      expect(onLoad).toHaveBeenCalledTimes(isClosed ? 0 : 1);
    }
  });

  it('sends one request at a time, and tells of its failure even after it was closed', async () => {
    vi.spyOn(saveManager, 'listSaves').mockResolvedValue([]);
    const onRequest = vi.fn();
    globalEvents.$on('request-save-game', onRequest);
    globalEvents.$emit('open-save-menu');
    await flushPromises();
    await click('New Save');
    // The same button under its new label. The request has not been answered yet, so this click
    // must send nothing.
    await click('Saving...');
    expect(onRequest).toHaveBeenCalledOnce();

    await press('Escape');
    // Answers the pending request through the callback that it carried, after the menu has closed.
    onRequest.mock.lastCall?.[0].callback({ success: false, error: 'ENOSPC', isOutOfSpace: true });
    await flushPromises();
    expect(screen.text()).toContain('Not enough free storage space');
  });
});

it('the black bars call back once they cover the page, and take no other request meanwhile', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  show(GlobalScreens);
  const calls: string[] = [];
  globalEvents.$emit('show-fullscreen-loading-bars', () => calls.push('closed'));
  // Arrives while the bars are still closing, so it is dropped along with its callback, which must
  // not run later either.
  globalEvents.$emit('hide-fullscreen-loading-bars', () => calls.push('dropped'));
  await flushPromises();
  expect(calls).toEqual([]);

  // The timers are real here, so the wait allows up to ten seconds for the bars to close.
  await vi.waitFor(() => expect(screen.text()).toBe('Loading...'), 10_000);
  globalEvents.$emit('show-fullscreen-loading-bars', () => calls.push('at once'));
  // Nothing is awaited after the second request: with the page already covered, its callback has
  // to run synchronously.
  expect(calls).toEqual(['closed', 'at once']);
});
