import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import type { Group } from './groups';
import { isStale, make } from './make';

/** A group that makes one file for each word of its source. */
function createProject() {
  const root = mkdtempSync(join(tmpdir(), 'art-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const source = join(root, 'words.txt');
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
  writeFileSync(asset('map'), '');
  write('tank');
  await make(root, group);
  expect(['tank', 'ship', 'map'].filter((name) => existsSync(asset(name)))).toEqual(['tank', 'map']);
});

it('stays stale after a failure', async () => {
  const { root, group, write } = createProject();
  write('broken');
  await expect(make(root, group)).rejects.toThrow('broken');
  expect(isStale(root, group)).toBe(true);
});
