// Keeps pictures of the running game in pictures/, to be looked at after a change to the map.
//   npm run pictures -- [scene ...] [--levels low,high]
//   npm run pictures -- --readme    remakes those of the README, in docs/pictures/

import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { graphicsLevels } from '@/app/device/graphicsLevel';
import { type Visit, visit } from '../../e2e/support/browser';
import { setGraphicsLevel, startGame, waitOnMap } from '../../e2e/support/game';
import { SAMPLE_MOD, visitWithMods } from '../../e2e/support/mods';
import { serveTestSite } from '../../e2e/support/testSite';
import { scenes } from './scenes';
import { keepSampleMod, keepShowcase } from './showcase';

const FOLDER = 'pictures';
const SCREEN = { viewport: { width: 1920, height: 1080 } };

const { values, positionals: names } = parseArgs({
  options: { levels: { type: 'string', default: 'low,high' }, readme: { type: 'boolean' } },
  allowPositionals: true,
});
/**
 * The result has the order of graphicsLevels, whatever the order in the flag. An unknown level
 * drops out, and only a list without a known one is refused below.
 */
const levels = graphicsLevels.filter((level) => values.levels.split(',').includes(level));
const chosenScenes = scenes.filter(({ name }) => names.length === 0 || names.includes(name));
// Fewer scenes than names means that some name found none. A name given twice ends here too, as
// two names then find one scene.
if (levels.length === 0 || chosenScenes.length < names.length) {
  throw new Error(`Scenes: ${scenes.map(({ name }) => name).join(', ')}. Levels: ${graphicsLevels.join(', ')}.`);
}

async function keepScenes(page: Page): Promise<void> {
  await startGame(page);
  for (const scene of chosenScenes) {
    // The last picture may have left a higher level on, so each scene is arranged at the low one.
    await setGraphicsLevel(page, 'low');
    await scene.arrange(page);
    for (const level of levels) {
      await setGraphicsLevel(page, level);
      await waitOnMap(page, 0);
      const path = `${FOLDER}/${scene.name}-${level}.png`;
      await page.screenshot({ path });
      console.log(path);
    }
  }
}

/**
 * Problems gather while the page is in use, so they are printed at the end, even if keep throws.
 * They fail the run through the exit code, and the remaining pictures are still made.
 */
async function photograph({ page, problems, close }: Visit, keep: (page: Page) => Promise<void>): Promise<void> {
  try {
    await keep(page);
  } finally {
    for (const problem of problems) console.error(problem);
    if (problems.length > 0) process.exitCode = 1;
    await close();
  }
}

const site = await serveTestSite();
try {
  // With --readme the scenes and levels are checked above but not used.
  await photograph(await visit(site.url, SCREEN), values.readme ? keepShowcase : keepScenes);
  if (values.readme) await photograph(await visitWithMods(site.url, [SAMPLE_MOD], SCREEN), keepSampleMod);
} finally {
  await site.close();
}
