import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build, loadEnv } from 'vite';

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

/** Resolves with the folder of the built page. */
export async function buildPageIfStale(): Promise<string> {
  const fingerprint = fingerprintSources();
  if (existsSync(STAMP_FILE) && readFileSync(STAMP_FILE, 'utf8') === fingerprint) return PAGE_FOLDER;
  console.log('Building the page...');
  await build({ logLevel: 'warn' });
  writeFileSync(STAMP_FILE, fingerprint);
  return PAGE_FOLDER;
}
