import { readFile } from 'node:fs/promises';
import type { Files } from './drawing/output';
import { packageFile } from './drawing/packages';

const FACES = [
  { family: 'bebas-neue', weight: 400, subsets: ['latin', 'latin-ext'] },
  { family: 'oswald', weight: 500, subsets: ['latin', 'latin-ext', 'cyrillic', 'cyrillic-ext'] },
  { family: 'im-fell-english', weight: 400, subsets: ['latin'] },
  { family: 'pt-mono', weight: 400, subsets: ['latin', 'latin-ext', 'cyrillic', 'cyrillic-ext'] },
];

/** The web fonts, each family with the licence text that must travel with it. */
export function files(): Files {
  const fonts: Files = {};
  for (const { family, weight, subsets } of FACES) {
    const copyOf = (file: string) => () => readFile(packageFile(`@fontsource/${family}/${file}`));
    fonts[`fonts/${family}-LICENSE.txt`] = copyOf('LICENSE');
    // The weight is left out of the output name: oswald's latin subset comes from
    // oswald-latin-500-normal.woff2 and becomes oswald-latin.woff2. A second weight of a family
    // would overwrite the first.
    for (const subset of subsets) {
      fonts[`fonts/${family}-${subset}.woff2`] = copyOf(`files/${family}-${subset}-${weight}-normal.woff2`);
    }
  }
  return fonts;
}
