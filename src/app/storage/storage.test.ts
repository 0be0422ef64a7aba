/*
 * Runs the storage of saves and scenarios against real folders in the system's temporary
 * directory. The first group puts the same tests through the phone backend and the desktop
 * backend, so both have to keep one contract. SaveManager and ScenarioStorage work on top of those
 * backends, and a fault is staged by spying on the very backend or file object that they were
 * given. The second group looks at what the phone leaves on disk when a write breaks off. No test
 * shares a folder with another, so their order does not matter.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { createStorage } from '../../../desktop/storage';
import { Store } from '../store/store';
import { createDesktopStorage } from './desktopStorage';
import { createMobileStorage } from './mobileStorage';
import { saveFormat } from './saveFormat';
import { SaveManager } from './saveManager';
import { isDraft, ScenarioStorage } from './scenarioStorage';
import { createPhoneFilesystem, createTestFolder } from './testing/folderShells';
import { findUncloneablePath } from './uncloneablePath';

/**
 * Month 6 is July, as Date.UTC counts months from 0. Tick 52 is expected as 1936-07-02 00:16,
 * which is 1456 minutes after the start, or 28 minutes a tick.
 */
const world = { gameId: 'g1', gameTickCounter: 52, startDateMs: Date.UTC(1936, 6, 1) };
/**
 * Values that a plain JSON text or a careless encoding would spoil: JSON turns -Infinity into
 * null, 0.1 + 0.2 needs every bit of its double, and the name is not ASCII. The list of countries
 * must not be empty, or the save would be refused on loading.
 */
const state = { countries: [{ name: 'Žemaitija', lastWarTick: -Infinity, share: 0.1 + 0.2 }], provinces: [] };
const store = new Store();

const namesIn = async (manager: SaveManager) => (await manager.listSaves()).map((save) => save.saveName);

beforeEach(() => {
  let now = Date.UTC(2020, 0);
  // Each reading of the clock is one millisecond later than the last. Saves made within the same
  // real millisecond would otherwise tie, and the tests of order would pass or fail by chance.
  vi.spyOn(Date, 'now').mockImplementation(() => now++);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

describe.each([
  ['phone', () => createMobileStorage(createPhoneFilesystem(createTestFolder()))],
  ['desktop', () => createDesktopStorage(createStorage(createTestFolder()))],
])('on the %s', (_, createBackends) => {
  // Called inside each test, not once for the group: createTestFolder registers its clean-up with
  // the running test. The table above holds functions for the same reason.
  function setUp() {
    const backend = createBackends().saves;
    const manager = new SaveManager(backend, saveFormat);
    const autosave = async (run: string) => (await manager.autosave(state, world, store, '6mo', run)).saveName;
    return { backend, manager, autosave };
  }

  it('saves come back exactly, newest first, and an overwritten one is gone', async () => {
    const { manager } = setUp();
    expect(await namesIn(manager)).toEqual([]);
    const first = await manager.saveGame(state, world, store);
    // A tick of -1 must give the start date itself, not a moment before it.
    const second = await manager.saveGame(state, { ...world, gameTickCounter: -1 }, store);
    // The fourth argument names the save to replace. The new one gets its place in the list by its
    // own time, so it comes before the second.
    const third = await manager.saveGame(state, world, store, first.saveName);
    expect(await namesIn(manager)).toEqual([third.saveName, second.saveName]);
    expect([second.gameDate, third.gameDate]).toEqual(['1936-07-01T00:00:00.000Z', '1936-07-02T00:16:00.000Z']);
    expect(await manager.loadSave(third.saveName)).toEqual(state);
  });

  it('each run keeps its latest autosave, and the previous one when the disk is full', async () => {
    const { backend, manager, autosave } = setUp();
    const yesterday = await autosave('yesterday');
    await autosave('today');
    const today = await autosave('today');
    // The manager holds this same backend object, so its next write fails while all that is
    // already on disk stays.
    vi.spyOn(backend, 'save').mockRejectedValue(new Error('ENOSPC: no space left on device'));
    // The rejection goes straight into the check, whose answer becomes the result. Had the
    // autosave succeeded, the result would be a save name, and the comparison with true would
    // fail.
    expect(await autosave('today').catch(manager.isOutOfSpaceError)).toBe(true);
    // Of the two autosaves of today's run only the later is left, and the failed third has not
    // removed it. The other run's autosave is untouched.
    expect(await namesIn(manager)).toEqual([today, yesterday]);
    expect(await manager.loadSave(today)).toEqual(state);
  });

  it('a save has succeeded though the one it replaces will not go', async () => {
    const { backend, manager } = setUp();
    const old = await manager.saveGame(state, world, store);
    // Only the removal fails. The new save is written by then, so the call must resolve, and both
    // saves stay in the list.
    vi.spyOn(backend, 'deleteSave').mockRejectedValue(new Error('locked'));
    const saved = await manager.saveGame(state, world, store, old.saveName);
    expect(await namesIn(manager)).toEqual([saved.saveName, old.saveName]);
  });

  // The first two spoil the compressed bytes themselves. The last two are properly compressed but
  // hold the wrong contents, so they get past unpacking and must be caught by the check of the
  // world.
  it.each<[string, (bytes: Uint8Array) => Uint8Array | Promise<Uint8Array>, string]>([
    ['cut short', (bytes) => bytes.slice(0, -9), 'damaged or incomplete'],
    ['changed in one bit', (bytes) => bytes.map((byte, at) => (at === 40 ? byte ^ 1 : byte)), 'damaged or incomplete'],
    ['not a game', () => saveFormat.compress({ recipe: 'soup' }), 'not a game'],
    ['a world without countries', () => saveFormat.compress({ countries: [], provinces: [] }), 'not a game'],
  ])('data that is %s is refused, and kept', async (_, spoil, message) => {
    const { backend, manager } = setUp();
    const save = await manager.saveGame(state, world, store);
    // Written back under the same name with the same metadata, so that only the data is bad and
    // the listing can still show the save.
    await backend.save(save.saveName, save, await spoil(await backend.load(save.saveName)));
    await expect(manager.loadSave(save.saveName)).rejects.toThrow(message);
    expect(await namesIn(manager)).toEqual([save.saveName]);
  });

  it('a scenario keeps its identity, belongs to its author and is listed by its last use', async () => {
    const scenarios = new ScenarioStorage(createBackends().scenarios);
    const document = readBuiltInScenario('1936');
    const mine = await scenarios.saveScenario(document, {}, null, null);
    const downloaded = await scenarios.saveDownloadedScenario({ ...document, scenarioId: 'theirs', authorId: 'bo' });
    // Until it is published, a scenario takes the author who saves it: null, then ann, then cyd.
    // All else in the result, its identity included, must stay equal to the first save.
    expect(await scenarios.saveScenario(document, {}, mine.saveName, 'ann')).toEqual({ ...mine, authorId: 'ann' });
    expect(await scenarios.saveScenario(document, {}, mine.saveName, 'cyd')).toEqual({ ...mine, authorId: 'cyd' });

    // From here the stored copy is a published one of dan's, so the save by cyd that was accepted
    // a moment ago is now refused.
    const published = { ...(await scenarios.loadScenario(mine.saveName)), authorId: 'dan', scenarioVersion: 2 };
    expect((await scenarios.persistPublishedScenario(published)).saveName).toBe(mine.saveName);
    await expect(scenarios.saveScenario(document, {}, mine.saveName, 'cyd')).rejects.toThrow('different user');
    // The download was stored before the last saves of the other scenario. Being played is what
    // lifts it to the top of the list.
    await scenarios.markScenarioPlayed(downloaded.saveName);

    // Only what the editor saves loses its keys into the string tables.
    const listed = await scenarios.listScenarios();
    expect(listed.map(({ saveName, countries }) => [saveName, Boolean(countries?.[0]?.nameKey)])).toEqual([
      [downloaded.saveName, true],
      [mine.saveName, false],
    ]);
  });

  it("an update replaces a download, but leaves the player's own work beside it", async () => {
    const scenarios = new ScenarioStorage(createBackends().scenarios);
    const countries = readBuiltInScenario('1936').countries.slice(0, 1);
    const mine = await scenarios.saveScenario({ countries, displayName: 'Mine' }, {}, null, 'ann');
    await scenarios.persistPublishedScenario({ ...(await scenarios.loadScenario(mine.saveName)) });
    const update = { countries, scenarioId: mine.scenarioId, publishedAt: 5, scenarioVersion: 999 };
    // The first round meets the player's own scenario under that name and has to move it aside.
    // The second meets the download from the first round and simply replaces it, so two entries
    // remain, not three.
    for (const displayName of ['Second', 'Third']) {
      await scenarios.saveDownloadedScenario({ ...update, displayName }, mine.saveName);
    }
    const listed = await scenarios.listScenarios();
    expect(listed).toMatchObject([
      { ...update, displayName: 'Third', saveName: mine.saveName },
      { displayName: 'Mine' },
    ]);
    // The player's copy must get a new identity, since the download has taken over the old one
    // together with the save name.
    expect(listed[1]?.scenarioId).not.toBe(mine.scenarioId);
    expect(listed.map(isDraft)).toEqual([false, true]);
  });
});

describe('phone files', () => {
  it('a listing clears away an interrupted save, but neither a damaged one nor one being written', async () => {
    const root = createTestFolder();
    const files = createPhoneFilesystem(root);
    const manager = new SaveManager(createMobileStorage(files).saves, saveFormat);
    // A folder with data but no metadata counts as interrupted and is cleared away. One whose
    // metadata is there but unreadable counts as damaged and is kept.
    for (const [name, file] of [
      ['interrupted', 'data.gz'],
      ['damaged', 'metadata.json'],
    ] as const) {
      await mkdir(join(root, 'saves', name), { recursive: true });
      await writeFile(join(root, 'saves', name, file), '{');
    }
    const write = files.writeFile;
    // Lists the saves right after the first write of a save in progress. The half-written save
    // must not be shown, but must not be cleared away either, or the load at the end would fail.
    vi.spyOn(files, 'writeFile').mockImplementationOnce(async (options) => {
      await write(options);
      expect(await namesIn(manager)).toEqual([]);
    });

    const { saveName } = await manager.saveGame(state, world, store);
    expect(await readdir(join(root, 'saves'))).toEqual(['damaged', saveName]);
    expect(await manager.loadSave(saveName)).toEqual(state);
  });

  it('a scenario outlives every write that the app does not finish', async () => {
    const files = createPhoneFilesystem(createTestFolder());
    const { scenarios } = createMobileStorage(files);
    await scenarios.save('mine', { version: 0 });
    // Taken before the spy is set: the replacement would otherwise call itself without end.
    const write = files.writeFile;
    let finishedWrites = 0;
    vi.spyOn(files, 'writeFile').mockImplementation(async (options) => {
      // Lets as many writes through as the round allows, then cuts the next one short by its last
      // character and fails, as if the app had ended in the middle of it.
      if (finishedWrites-- > 0) return write(options);
      await write({ ...options, data: options.data.slice(0, -1) });
      throw new Error('The app has ended');
    });
    const found: unknown[] = [];
    for (const [index, finished] of [0, 1, 0, 1, 1].entries()) {
      finishedWrites = finished;
      await expect(scenarios.save('mine', { version: index + 1 })).rejects.toThrow('ended');
      found.push([await scenarios.load('mine'), ...(await scenarios.list())]);
    }
    // With no finished write the older version stands, and with one the new version already
    // counts. Round 1 is cut at once and leaves version 0, round 2 finishes one write and gives 2,
    // round 3 falls back to 2, and rounds 4 and 5 give 4 and 5.
    const versions = [0, 2, 2, 4, 5];
    expect(found).toEqual(versions.map((version) => [{ version }, { version, saveName: 'mine' }]));
    await scenarios.delete('mine');
    expect(await scenarios.list()).toEqual([]);
  });

  it.each(['..', 'a/b', 'a.json', ''])('the name "%s" never reaches the file system', async (name) => {
    const { saves, scenarios } = createMobileStorage(createPhoneFilesystem(createTestFolder()));
    await expect(saves.deleteSave(name)).rejects.toThrow('outside its directory');
    await expect(scenarios.save(name, {})).rejects.toThrow('outside its directory');
  });
});

it('names the place of a value that cannot be sent to the worker', () => {
  const country: Record<string, unknown> = {};
  // The object contains itself, so a search that did not remember where it had been would never
  // end. The number at index 0 can be copied, which leaves the function at index 1 as the first
  // culprit.
  Object.assign(country, { self: country, hooks: [1, () => {}] });
  expect(findUncloneablePath({ tick: 1, countries: [country] })).toBe(
    'countries[0].hooks[1] (type: [object Function], ctor: Function)',
  );
});
