// Makes the game's pictures and sounds.
//   npm run art                 everything
//   npm run art -- flags map    only these groups
//   npm run art -- --stale      only what is missing or older than its sources
//   npm run art -- --sheet      the same, then contact sheets in pictures/art/

import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import { groups } from './groups';
import { isStale, make } from './make';

const root = fileURLToPath(new URL('..', import.meta.url));
const { values: options, positionals: names } = parseArgs({
  options: { stale: { type: 'boolean' }, sheet: { type: 'boolean' } },
  allowPositionals: true,
});

const known = groups.map((group) => group.name);
const unknown = names.find((name) => !known.includes(name));
if (unknown) throw new Error(`There is no group "${unknown}". The groups: ${known.join(', ')}`);

for (const group of groups) {
  if (names.length > 0 && !names.includes(group.name)) continue;
  if ((options.stale || options.sheet) && !isStale(root, group)) continue;
  const startMs = performance.now();
  const count = await make(root, group);
  console.log(`Made ${group.name}: ${count} files in ${((performance.now() - startMs) / 1000).toFixed(1)} s`);
}

if (options.sheet) {
  const { writeContactSheets } = await import('./contactSheets');
  console.log(`Contact sheets are in ${await writeContactSheets(root)}`);
}
