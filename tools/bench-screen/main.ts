// Prints the script time of a frame, without the ticks' own time, in Chromium at 1280 x 720.
//   npm run bench:screen -- [part of a scene's name ...] [--levels low,medium]
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { graphicsLevels } from '@/app/graphicsLevel';
import { visit } from '../../e2e/support/browser';
import { setGraphicsLevel, startGame } from '../../e2e/support/game';
import { serveTestSite } from '../../e2e/support/testSite';
import { INTERFACE_BUDGET_MS, measureInterface } from './interfaceCost';
import { scenes } from './scenes';

const WARM_UP_FRAMES = 10;
const MEASURED_FRAMES = 40;

/**
 * Drives the frames by hand and lets the drawing of each finish before the next begins: drawn in software, a
 * frame would otherwise wait for the one before it, and the waiting would count as script.
 */
function measureFrames(page: Page, panPixels: number) {
  return page.evaluate(
    async ({ panPixels, count }) => {
      const { ticker, camera, renderer } = window.kestrovaTest.clientGame;
      const gl = renderer.canvas.getContext('webgl2');
      const frames: { scriptMs: number; wholeMs: number }[] = [];
      ticker.stop();
      while (frames.length < count) {
        await new Promise(requestAnimationFrame);
        const start = performance.now();
        camera.panByScreenDrag({ x: panPixels, y: 0 }, { x: 0, y: 0 });
        ticker.update(start);
        const scriptMs = performance.now() - start;
        gl?.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
        frames.push({ scriptMs, wholeMs: performance.now() - start });
      }
      ticker.start();
      return frames;
    },
    { panPixels, count: WARM_UP_FRAMES + MEASURED_FRAMES },
  );
}

function quantile(values: number[], share: number): number {
  return values.toSorted((a, b) => a - b)[Math.floor(share * values.length)] ?? Number.NaN;
}

const { values, positionals: names } = parseArgs({
  options: { levels: { type: 'string', default: 'low,medium' } },
  allowPositionals: true,
});
const levels = graphicsLevels.filter((level) => values.levels.split(',').includes(level));
const chosenScenes = scenes.filter((scene) => names.length === 0 || names.some((name) => scene.name.includes(name)));
const printRow = (name: string, ...cells: string[]) =>
  console.log(name.padEnd(32) + cells.map((cell) => cell.padStart(10)).join(''));

const site = await serveTestSite();
const { page, problems, close } = await visit(site.url);
try {
  await startGame(page);
  printRow('ms a frame', 'level', 'script', '9 in 10', 'budget', 'drawn');
  for (const { name, arrange, panPixels, budgetMs } of chosenScenes) {
    for (const level of levels) {
      await setGraphicsLevel(page, level);
      await arrange(page);
      const frames = (await measureFrames(page, panPixels)).slice(WARM_UP_FRAMES);
      const script = frames.map((frame) => frame.scriptMs);
      const whole = frames.map((frame) => frame.wholeMs);
      const figures = [quantile(script, 0.5), quantile(script, 0.9), budgetMs, quantile(whole, 0.5)];
      const verdict = quantile(script, 0.5) > budgetMs ? ['over'] : [];
      printRow(name, level, ...figures.map((ms) => ms.toFixed(1)), ...verdict);
    }
  }
  if (names.length === 0 || names.includes('interface')) {
    const script = (await measureInterface(page)).slice(WARM_UP_FRAMES);
    const figures = [quantile(script, 0.5), quantile(script, 0.9), INTERFACE_BUDGET_MS];
    const verdict = quantile(script, 0.5) > INTERFACE_BUDGET_MS ? ['', 'over'] : [];
    printRow('interface at speed 5', '', ...figures.map((ms) => ms.toFixed(1)), ...verdict);
  }
} finally {
  for (const problem of problems) console.error(problem);
  await close();
  await site.close();
}
if (problems.length > 0) process.exitCode = 1;
