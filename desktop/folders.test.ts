/*
 * Tests the mods folder and the storage against real folders on the disk, since links, file dates
 * and half-written files are what matter here. The first group installs small mods through
 * `install` and looks at load order, hash and listing. The tests after it go through
 * `createStorage`, and check that names stay inside their folder, that a failed write harms
 * nothing, and that leftovers and damaged files are dealt with.
 */
import { mkdirSync, readdirSync, readFileSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import { createTestFolder } from '@/app/storage/testing/folderShells';
import { ModFolder } from './ModFolder';
import { createStorage } from './storage';
import { writeMod } from './testing/writeMod';

/**
 * Takes a map from id to dependencies. The mods are written first, because `setEnabled` refuses an
 * id without a folder. The switches are then set all at once, which loses none only because the
 * kept list makes its changes wait for each other.
 */
async function install(needs: Record<string, string[]>, switchedOff: string[] = []) {
  const folder = createTestFolder();
  const mods = new ModFolder(folder, createTestFolder());
  for (const [id, dependencies] of Object.entries(needs)) writeMod(folder, id, { dependencies });
  await Promise.all(Object.keys(needs).map((id) => mods.setEnabled(id, !switchedOff.includes(id))));
  return { mods, folder };
}

describe('the mods folder', () => {
  it('loads by id, each mod after what it needs, and none whose need is absent, off or in a ring', async () => {
    // Sorted, a comes first but waits for z, so m and z go before it. The need of c for m is met,
    // yet the absent one still holds it back. Only b needs the disabled mod directly; f fails
    // because b never runs.
    const needs = { z: [], a: ['z'], m: [], off: [], b: ['off'], c: ['absent', 'm'], d: ['e'], e: ['d'], f: ['b'] };
    const { mods } = await install(needs, ['off']);
    expect((await mods.getRunning()).map(({ id }) => id)).toEqual(['m', 'z', 'a']);
    const lacking = (await mods.getInstalled()).flatMap(({ id, missingDependencies }) =>
      missingDependencies.map((name) => `${id} lacks ${name}`),
    );
    // An installed need appears by its display name, an absent one by its bare id.
    expect(lacking).toEqual(['b lacks Mod off', 'c lacks absent', 'd lacks Mod e', 'e lacks Mod d', 'f lacks Mod b']);
  });

  it('makes its hash from the ids and versions of the mods that run', async () => {
    const one = await install({ a: [], b: [] });
    // The mods are written in another order and c is off, so a and b run in both folders and the
    // hashes must agree.
    const other = await install({ b: [], c: [], a: [] }, ['c']);
    expect(await one.mods.getHash()).toBe(await other.mods.getHash());
    // Changes the version on the disk under a `ModFolder` already in use, which must notice
    // without being made anew.
    writeMod(other.folder, 'a', { version: '2' });
    expect(await one.mods.getHash()).not.toBe(await other.mods.getHash());
    expect(await (await install({ a: [] }, ['a'])).mods.getHash()).toBeNull();
  });

  it('lists a new mod as disabled, and leaves an unreadable one out with a line', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { mods, folder } = await install({});
    for (const id of ['new', 'broken']) writeMod(folder, id);
    // Cuts the description short after `writeMod` has made a whole mod, so that the JSON is the
    // only thing wrong with it.
    writeFileSync(join(folder, 'broken/mod.json'), '{');
    expect(await mods.getInstalled()).toMatchObject([{ id: 'new', enabled: false }]);
    expect(warn.mock.calls).toEqual([[expect.stringContaining('broken')]]);
  });
});

it('lets no name lead out of its folder, by dots or by a link', async () => {
  const root = createTestFolder();
  const [data, modsFolder, outside] = [join(root, 'data'), join(root, 'mods'), join(root, 'outside')];
  writeMod(root, 'outside');
  writeMod(modsFolder, 'honest');
  const secret = join(outside, 'mod.json');
  const before = readFileSync(secret, 'utf8');
  mkdirSync(join(data, 'scenarios'), { recursive: true });
  // The names of these links are harmless in themselves, so a check of the name alone would let
  // them through.
  symlinkSync(secret, join(data, 'scenarios/link.json'));
  symlinkSync(secret, join(modsFolder, 'honest/link.json'));
  symlinkSync(outside, join(modsFolder, 'linked'));
  const storage = createStorage(data);
  const mods = new ModFolder(modsFolder, data);

  // Backslashes and a drive letter lead elsewhere only on Windows; on other systems they must be
  // refused all the same.
  for (const name of [
    '../../outside/mod',
    '..\\..\\outside\\mod',
    join(outside, 'mod'),
    '..',
    '.',
    '',
    'a\0b',
    'C:mod',
  ]) {
    const attempts = [storage.loadScenario(name), storage.saveScenario(name, '{}'), storage.deleteScenario(name)];
    // `allSettled` waits for every attempt, so that one refusal cannot hide another attempt that
    // went through. The name is passed to `expect` to show which one did.
    const outcomes = await Promise.allSettled([...attempts, storage.loadGame(name), mods.setEnabled(name, true)]);
    expect(
      outcomes.filter(({ status }) => status === 'fulfilled'),
      name,
    ).toEqual([]);
  }
  // The first two try a bad path within a real mod, the last two a bad id with a path that would
  // otherwise be fine.
  const modFiles = [
    ['honest', '../../outside/mod.json'],
    ['honest', 'link.json'],
    ['linked', 'mod.json'],
    ['../outside', 'mod.json'],
  ] as const;
  for (const [id, path] of modFiles) expect(await mods.findFile(id, path), `${id} ${path}`).toBeNull();
  expect((await mods.getInstalled()).map(({ id }) => id)).toEqual(['honest']);

  expect(await storage.listScenarios()).toEqual([]);
  await expect(storage.loadScenario('link')).rejects.toThrow();
  // Saving under the link's name may replace the link, but must not write through it to the file
  // outside.
  await storage.saveScenario('link', '{}');
  expect([readFileSync(secret, 'utf8'), readdirSync(outside)]).toEqual([before, ['main.js', 'mod.json']]);
});

it('keeps what was there when a write fails half way', async () => {
  const data = createTestFolder();
  const storage = createStorage(data);
  await storage.saveScenario('mine', '{"displayName":"Old"}');
  // Stands in for a full disk: the first piece can be written before the error comes.
  // `Reflect.apply` hands the generator over where the method's type would not take it.
  function* cutShort() {
    yield '{"displayName":';
    throw new Error('ENOSPC');
  }
  await expect(Reflect.apply(storage.saveScenario, storage, ['mine', cutShort()])).rejects.toThrow('ENOSPC');
  expect(await storage.listScenarios()).toEqual([{ displayName: 'Old', saveName: 'mine' }]);
  // The old file alone is left, so the draft was removed after the failure too.
  expect(readdirSync(join(data, 'scenarios'))).toEqual(['mine.json']);
});

it('clears away what a killed shell has left half written', async () => {
  const data = createTestFolder();
  const scenarios = join(data, 'scenarios');
  mkdirSync(scenarios);
  for (const name of ['old.part', 'new.part', 'old.json']) writeFileSync(join(scenarios, name), '{');
  // Dates both files back to 1970. The old .json shows that age alone condemns nothing, and
  // new.part, just written, that a draft still in use is spared.
  for (const name of ['old.part', 'old.json']) utimesSync(join(scenarios, name), 0, 0);
  createStorage(data);
  // Nothing tells when the clearing is done, as it runs on in the background after `createStorage`
  // returns, so the folder is polled.
  await expect.poll(() => readdirSync(scenarios)).toEqual(['new.part', 'old.json']);
});

it('lists damaged files by their names, so that they can be deleted', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const data = createTestFolder();
  const storage = createStorage(data);
  // The text is saved although it is no whole JSON; only the listing has to cope with it, by
  // showing the file's name as its title.
  await storage.saveScenario('mine', '{"displayName":');
  mkdirSync(join(data, 'saves'));
  writeFileSync(join(data, 'saves/game.save'), '');
  expect(await storage.listScenarios()).toMatchObject([{ saveName: 'mine', displayName: 'mine' }]);
  expect(await storage.listSaves()).toMatchObject([{ saveName: 'game', title: 'game' }]);
});
