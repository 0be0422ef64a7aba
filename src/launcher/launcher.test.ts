// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import type { InstalledMod, UploadProgress } from '@/app/shells/launcherBridge';
import { getEnglishStrings } from '@/localisation/languages';
import LauncherWindow from './LauncherWindow.vue';

// Vitest hoists this call above the imports, so the window gets these strings at once and no
// script element is needed.
vi.mock('./languagePack', () => ({
  loadLanguagePack: async () => ({ languageId: 'en', strings: getEnglishStrings() }),
}));
// Removes the bridge that openLauncher puts in place, so that no test meets the one of another.
afterEach(() => vi.unstubAllGlobals());

const MOD: InstalledMod = {
  id: 'a',
  name: 'Airships',
  version: '1',
  enabled: true,
  isWorkshopMod: false,
  missingDependencies: [],
};

/**
 * Mounts the window on a fake bridge. The helpers look up buttons and status anew at each call,
 * because the window's contents change between the steps of a test.
 */
async function openLauncher(mods: InstalledMod[], tags = ['Resources & Economy', 'Weather']) {
  const bridge = {
    getInstalledMods: vi.fn(async () => mods),
    getWorkshopTags: async () => tags,
    setModEnabled: vi.fn(),
    getPublishedModTags: vi.fn(),
    publishModToWorkshop: vi.fn(),
    onWorkshopPublishProgress: vi.fn<(listener: (progress: UploadProgress) => void) => void>(),
  };
  // Put in place before mounting, so that the window can call it from the start; the flush below
  // then lets those answers arrive.
  vi.stubGlobal('desktopBridge', bridge);
  const launcher = mount(LauncherWindow);
  await flushPromises();
  const buttons = () => launcher.findAll('.menu_button');
  return {
    bridge,
    launcher,
    buttonTexts: () => buttons().map((button) => button.text()),
    status: () => launcher.get('.status').text(),
    // A text that no button bears presses nothing and raises no error, so the expectation that
    // follows has to notice it.
    async press(text: string) {
      await buttons()
        .find((button) => button.text() === text)
        ?.trigger('click');
      await flushPromises();
    },
    // Plays the shell's part by calling the listener that was registered last. Without a listener
    // nothing happens.
    async report(bytesUploaded: number, bytesTotal: number) {
      bridge.onWorkshopPublishProgress.mock.lastCall?.[0]({ bytesUploaded, bytesTotal });
      await flushPromises();
    },
  };
}

/** Makes the next call wait, and returns the function that answers it. */
function holdAnswer(operation: ReturnType<typeof vi.fn>) {
  // A promise runs its executor immediately, so the real resolver has replaced this empty function
  // before holdAnswer returns.
  let answer = (_value: object) => {};
  operation.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  return (value: object) => {
    answer(value);
    return flushPromises();
  };
}

it('offers publishing for local mods only, and only where the shell has tags', async () => {
  const mods = [MOD, { ...MOD, isWorkshopMod: true, enabled: false }];
  // The local mod gives 'Publish' and 'Enabled', the Workshop one just 'Disabled', and 'Play'
  // closes the list.
  expect((await openLauncher(mods)).buttonTexts()).toEqual(['Publish', 'Enabled', 'Disabled', 'Play']);
  expect((await openLauncher(mods, [])).buttonTexts()).toEqual(['Enabled', 'Disabled', 'Play']);
});

it('publishes a mod, and then offers to update it with its tags chosen', async () => {
  const { bridge, launcher, press, report, status, buttonTexts } = await openLauncher([MOD]);
  await press('Publish');
  // Comes while the panel is still being edited and must leave no trace: if it counted, the upload
  // would open at 50% instead of with 'Preparing the upload...'.
  await report(1, 2);
  await press('Resources & Economy');
  await launcher.get('textarea').setValue('First flight');
  // Held back so that the uploading state lasts long enough to be looked at.
  const finishUpload = holdAnswer(bridge.publishModToWorkshop);
  await press('Publish');
  expect(bridge.publishModToWorkshop).toHaveBeenCalledWith('a', {
    tags: ['Resources & Economy'],
    changeNote: 'First flight',
  });
  // A total of 0 gives no usable share, so the percentage stays null and the text does not change.
  await report(5, 0);
  expect([status(), buttonTexts()]).toEqual(['Preparing the upload...', []]);
  await report(150, 100);
  expect(status()).toBe('Uploading... 100%');

  // From here on the list shows the mod with a workshopId, which turns its 'Publish' into
  // 'Update'.
  bridge.getInstalledMods.mockResolvedValue([{ ...MOD, workshopId: '7' }]);
  await finishUpload({ needsToAcceptAgreement: true });
  expect(launcher.text()).toMatch(/Published\..*Accept the Steam Workshop agreement/);
  await press('Back');
  const answerWithTags = holdAnswer(bridge.getPublishedModTags);
  await press('Update');
  expect(status()).toBe('Loading...');
  await answerWithTags({ tags: ['Weather'] });
  // The tag chosen for the first upload is not carried over: the panel starts empty and takes the
  // published tags.
  expect(launcher.findAll('[aria-pressed=true]').map((tag) => tag.text())).toEqual(['Weather']);
  await press('Cancel');
  expect(buttonTexts()).toContain('Play');
});

// Covers each known code, an unknown one with empty details, and a request that rejects.
it.each([
  [{ error: 'steamNotRunning' }, 'Steam is not running.'],
  [{ error: 'noMainScript' }, 'has no main.js'],
  [{ error: 'previewTooLarge' }, '1 MB'],
  [{ error: 'modTooLarge' }, '200 MB'],
  [{ error: 'steamError', details: 'busy' }, 'could not publish it (busy)'],
  [{ error: 'itemNotFound' }, 'no longer exists'],
  [{ error: 'notItemOwner' }, 'someone else'],
  [{ error: 'constructor', details: '' }, 'Publishing failed: Something went wrong (constructor).'],
  [new Error('Gone'), 'Publishing failed: Something went wrong (Gone).'],
])('words the failure %o of either request', async (failure, expected) => {
  // Mod 'b' has a workshopId and so offers 'Update', which asks for its tags first; mod 'a' offers
  // 'Publish'. That way both requests get their turn to fail.
  const { bridge, press, status } = await openLauncher([MOD, { ...MOD, id: 'b', workshopId: '7' }]);
  for (const operation of [bridge.getPublishedModTags, bridge.publishModToWorkshop]) {
    operation.mockImplementation(() => (failure instanceof Error ? Promise.reject(failure) : Promise.resolve(failure)));
  }
  await press('Update');
  expect(status()).toContain(expected);
  // 'Back' leaves the failed panel, the first 'Publish' opens the one of mod 'a', and the second
  // sends it.
  for (const button of ['Back', 'Publish', 'Publish']) await press(button);
  expect(status()).toContain(expected);
});
