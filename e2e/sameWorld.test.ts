import { build } from 'esbuild';
import { expect, it } from 'vitest';
import { readBuiltInMap, readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { visit } from './support/browser';
import { fingerprint } from './support/fingerprint';

/** When it changes, so have the rules: raise `gameVersion` too, once for each release, or old pages join new ones. */
const WORLD_HASH = 2599831172;

it('runs the 1936 world to the same hash in the browser and in Node', async () => {
  const data = [readBuiltInMap(), readBuiltInScenario('1936')] as const;
  const { outputFiles } = await build({
    entryPoints: ['e2e/support/fingerprint.ts'],
    bundle: true,
    write: false,
    globalName: 'simulation',
  });
  const { page, close } = await visit('about:blank');
  const inBrowser = await page
    .evaluate(`${outputFiles[0]?.text}; simulation.fingerprint(...${JSON.stringify(data)})`)
    .finally(close);

  const inNode = fingerprint(...data);
  expect(inNode).toEqual({ firstDraw: 0.9282578795682639, textHash: 3017643002, worldHash: WORLD_HASH });
  expect(inBrowser).toEqual(inNode);
});
