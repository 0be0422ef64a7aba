// Builds the page if it is stale, and serves it together with the matchmaker and the relay.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build, loadEnv, preview } from 'vite';
import { accountsFile, listeningAddress, withServices } from './site';

const SOURCE_FOLDERS = ['src', 'assets'];
const SOURCE_FILES = ['index.html', 'vite.config.ts', 'tsconfig.json', 'package-lock.json'];
/** Inside the build, so that any other build takes it away. */
const STAMP_FILE = 'dist/.built-from';

/** Changes with every file and every deployment setting that goes into the page. */
function fingerprintSources(): string {
  const inFolders = SOURCE_FOLDERS.flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name)),
  );
  const hash = createHash('sha256').update(JSON.stringify(loadEnv('production', '.')));
  for (const path of [...SOURCE_FILES, ...inFolders].sort()) {
    const stats = statSync(path);
    if (stats.isFile() && !path.endsWith('.test.ts')) hash.update(`${path} ${stats.size} ${stats.mtimeMs}\n`);
  }
  return hash.digest('hex');
}

async function buildIfStale(): Promise<void> {
  const fingerprint = fingerprintSources();
  if (existsSync(STAMP_FILE) && readFileSync(STAMP_FILE, 'utf8') === fingerprint) return;
  console.log('Building the page...');
  await build({ logLevel: 'warn' });
  writeFileSync(STAMP_FILE, fingerprint);
}

await buildIfStale();
const server = await preview(withServices(accountsFile(), { preview: listeningAddress(4173) }));
const { local = [], network = [] } = server.resolvedUrls ?? {};
console.log(`Kestrova is running at ${[...local, ...network].join(' and ')}`);
