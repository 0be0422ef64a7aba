import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { loadEnv, type Plugin } from 'vite';

const SOURCE_FOLDERS = ['src', 'assets', 'tools/build'];
const SOURCE_FILES = ['vite.config.ts', 'tsconfig.json', 'package-lock.json'];
/** Inside the build, so that any other build takes it away. */
const MARK_FILE = '.built-from';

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

/** Notes in the built page what it was made from. A build for tests is never taken for the page. */
export function markBuild(): Plugin {
  let fingerprint: string;
  return {
    name: 'mark-build',
    apply: (_, { command, mode }) => command === 'build' && mode === 'production',
    buildStart() {
      fingerprint = fingerprintSources();
    },
    writeBundle: ({ dir = 'dist' }) => writeFileSync(join(dir, MARK_FILE), fingerprint),
  };
}

export function isBuildCurrent(folder: string): boolean {
  const mark = join(folder, MARK_FILE);
  return existsSync(mark) && readFileSync(mark, 'utf8') === fingerprintSources();
}
