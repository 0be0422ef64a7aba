/*
 * Tries make and isStale on a throwaway project in the system's temporary folder, where the words
 * of one text file decide which assets exist. Rewriting that file between runs stands for an edit
 * to a source. The last test leaves the throwaway project and bundles the real groups, to hold
 * their hand-written source lists against what they import.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'esbuild';
import { expect, it, onTestFinished } from 'vitest';
import { mapValues } from './drawing/picture';
import { remembered } from './drawing/remembered';
import { type Group, groups } from './groups';
import { isStale, make } from './make';

/** A group that makes one file for each word of its source. */
function createProject() {
  const root = mkdtempSync(join(tmpdir(), 'art-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const source = join(root, 'words.txt');
  // The word "broken" fails when its content is asked for, not when the files are listed, so the
  // error arises in the middle of make.
  const content = (word: string) => async () => (word === 'broken' ? Promise.reject(new Error(word)) : word);
  const files = () =>
    Object.fromEntries(
      readFileSync(source, 'utf8')
        .split(' ')
        .map((word) => [word, content(word)]),
    );
  const group: Group = { name: 'words', sources: ['words.txt'], load: async () => ({ files }) };
  return {
    root,
    group,
    write: (words: string) => writeFileSync(source, words),
    asset: (name: string) => join(root, 'assets', name),
  };
}

it('makes a group again only when a source has changed or a result is gone', async () => {
  const { root, group, write, asset } = createProject();
  write('tank ship');
  expect(isStale(root, group)).toBe(true);

  await make(root, group);
  // The file gets a new modification time but the same text. The stamp holds a hash of the
  // content, so the group stays fresh.
  write('tank ship');
  expect(isStale(root, group)).toBe(false);

  rmSync(asset('ship'));
  expect(isStale(root, group)).toBe(true);

  await make(root, group);
  write('tank plane');
  expect(isStale(root, group)).toBe(true);
});

it("removes what a group no longer makes, and leaves others' files alone", async () => {
  const { root, group, write, asset } = createProject();
  write('tank ship');
  await make(root, group);
  // No stamp of this group mentions "map", so make has no ground to drop it.
  writeFileSync(asset('map'), '');
  write('tank');
  await make(root, group);
  expect(['tank', 'ship', 'map'].filter((name) => existsSync(asset(name)))).toEqual(['tank', 'map']);
});

it('makes only those pictures anew that a change touches', async () => {
  const { root, group, write } = createProject();
  const drawn: string[] = [];
  const draw = (word: string) => async () => {
    drawn.push(word);
    return Buffer.from(word);
  };
  const load = async () => {
    const { files } = await group.load();
    return { files: () => mapValues(files(), (_, word) => () => remembered([word], draw(word))) };
  };
  for (const words of ['tank ship', 'tank plane', 'tank ship']) {
    write(words);
    await make(root, { ...group, load });
  }
  // The second run takes "tank" from the results of the first and draws "plane". It does not ask
  // for "ship", which is therefore forgotten and has to be drawn again in the third.
  expect(drawn).toEqual(['tank', 'ship', 'plane', 'ship']);
});

it('stays stale after a failure', async () => {
  const { root, group, write } = createProject();
  write('broken');
  await expect(make(root, group)).rejects.toThrow('broken');
  expect(isStale(root, group)).toBe(true);
});

it.each(groups)('makes $name again after a change to any module or package that it uses', async ({ name, sources }) => {
  // A group is either a folder with a files.ts or a single module. The paths count from the
  // working directory, so the tests must run from the project's root.
  const entry = [`art/${name}/files.ts`, `art/${name}.ts`].filter((file) => existsSync(file));
  const { metafile } = await build({
    entryPoints: entry,
    bundle: true,
    packages: 'external',
    platform: 'node',
    format: 'esm',
    write: false,
    metafile: true,
  });
  const packages = Object.values(metafile.outputs).flatMap((output) => output.imports.map(({ path }) => path));
  const used = [
    ...Object.keys(metafile.inputs),
    ...packages.filter((path) => !path.startsWith('node:')).map((path) => `node_modules/${path}/package.json`),
  ];
  // The added slash keeps a source such as art/map from covering a sibling whose name merely
  // begins the same way.
  const isSource = (file: string) => sources.some((source) => file === source || file.startsWith(`${source}/`));
  // Without this, an empty bundle would pass the next check.
  expect(used.length).toBeGreaterThan(0);
  expect(used.filter((file) => !isSource(file))).toEqual([]);
});
