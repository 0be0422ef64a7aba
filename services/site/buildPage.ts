import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { build, loadEnv } from 'vite';
import { FileShelf, type Shelf } from './FileShelf';

const PAGE_FOLDER = 'dist';
const SOURCE_FOLDERS = ['src', 'assets', 'tools/build'];
const SOURCE_FILES = ['vite.config.ts', 'tsconfig.json', 'package-lock.json'];
/** Inside the build, so that any other build takes it away. */
const STAMP_FILE = join(PAGE_FOLDER, '.built-from');

/** Changes with every file and every deployment setting that goes into the page. */
function fingerprintSources(): string {
  const pages = readdirSync('.').filter((name) => name.endsWith('.html'));
  const inFolders = SOURCE_FOLDERS.flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name)),
  );
  const hash = createHash('sha256').update(JSON.stringify(loadEnv('production', '.')));
  for (const path of [...SOURCE_FILES, ...pages, ...inFolders].sort()) {
    const stats = statSync(path);
    if (stats.isFile() && !path.endsWith('.test.ts')) hash.update(`${path} ${stats.size} ${stats.mtimeMs}\n`);
  }
  return hash.digest('hex');
}

/** Elsewhere first, so that a build which fails or is broken off leaves the last one whole. */
async function replacePage(): Promise<void> {
  const outDir = resolve(`.cache/page-${process.pid}`);
  try {
    await build({ logLevel: 'warn', build: { outDir } });
    rmSync(PAGE_FOLDER, { recursive: true, force: true });
    renameSync(outDir, PAGE_FOLDER);
  } finally {
    rmSync(outDir, { recursive: true, force: true });
  }
}

/** Resolves with a copy of the built page, which a later build does not touch. */
export async function openBuiltPage(): Promise<Shelf> {
  const fingerprint = fingerprintSources();
  if (!existsSync(STAMP_FILE) || readFileSync(STAMP_FILE, 'utf8') !== fingerprint) {
    console.log('Building the page...');
    await replacePage();
    writeFileSync(STAMP_FILE, fingerprint);
  }
  return new FileShelf(PAGE_FOLDER).copy();
}
