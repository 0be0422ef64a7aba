import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { packResults, recallResults } from './drawing/remembered';
import type { Group } from './groups';

/** What a group was last made from, and what came of it. */
interface Stamp {
  sources: string;
  files: string[];
}

const stampFile = (root: string, group: Group) => join(root, '.cache/art', `${group.name}.json`);
const resultsFile = (root: string, group: Group) => join(root, '.cache/art', `${group.name}.results`);
const assetFile = (root: string, file: string) => join(root, 'assets', file);

function filesUnder(path: string): string[] {
  if (!statSync(path).isDirectory()) return path.endsWith('.test.ts') ? [] : [path];
  return readdirSync(path)
    .sort()
    .flatMap((entry) => filesUnder(join(path, entry)));
}

function hashOfSources(root: string, group: Group): string {
  const hash = createHash('sha1');
  for (const file of group.sources.flatMap((source) => filesUnder(resolve(root, source))))
    hash.update(readFileSync(file));
  return hash.digest('hex');
}

function readStamp(root: string, group: Group): Stamp | undefined {
  const file = stampFile(root, group);
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : undefined;
}

/** A page that is being served meanwhile sees the old file or the new one, never half of either. */
async function replaceFile(file: string, content: Uint8Array | string): Promise<void> {
  const draft = `${file}.${process.pid}.part`;
  await mkdir(dirname(file), { recursive: true });
  await writeFile(draft, content);
  await rename(draft, file);
}

/** Null for a group that has never been made here. */
export function readMadeFiles(root: string, group: Group): string[] | null {
  return readStamp(root, group)?.files ?? null;
}

export function isStale(root: string, group: Group): boolean {
  const stamp = readStamp(root, group);
  return (
    stamp?.sources !== hashOfSources(root, group) || stamp.files.some((file) => !existsSync(assetFile(root, file)))
  );
}

/** Writes a group's files, removes those that it no longer makes, and returns their number. */
export async function make(root: string, group: Group): Promise<number> {
  const sources = hashOfSources(root, group);
  recallResults(resultsFile(root, group));
  const files = (await group.load()).files();
  await Promise.all(
    Object.entries(files).map(async ([file, content]) => replaceFile(assetFile(root, file), await content())),
  );

  const dropped = readStamp(root, group)?.files.filter((file) => !(file in files)) ?? [];
  await Promise.all(dropped.map((file) => rm(assetFile(root, file), { force: true })));

  const stamp: Stamp = { sources, files: Object.keys(files) };
  await replaceFile(resultsFile(root, group), packResults());
  await replaceFile(stampFile(root, group), JSON.stringify(stamp));
  return stamp.files.length;
}
