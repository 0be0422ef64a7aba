import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import type { Files } from './drawing/output';
import { packageFile } from './drawing/packages';

export const PACKAGES = [
  '@fontsource/bebas-neue',
  '@fontsource/oswald',
  '@fontsource/im-fell-english',
  '@fontsource/pt-mono',
  'flag-icons',
];

/** The build gathers the libraries' licences, but misses this one: it stands at the end of a longer text. */
async function readSeedrandomLicence(): Promise<string> {
  const text = await readFile(packageFile('seedrandom/README.md'), 'utf8');
  return text.slice(text.lastIndexOf('LICENSE (MIT)'));
}

/** The licence texts that must travel with the fonts and flags. The build takes the fonts from their packages. */
export function files(): Files {
  return {
    ...Object.fromEntries(
      PACKAGES.map((name) => [`licences/${basename(name)}.txt`, () => readFile(packageFile(`${name}/LICENSE`))]),
    ),
    'licences/seedrandom.txt': readSeedrandomLicence,
  };
}
