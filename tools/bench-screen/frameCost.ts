import type { Page } from 'playwright-core';

const WARM_UP_FRAMES = 10;
const MEASURED_FRAMES = 30;

/**
 * Drives the frames by hand and lets the drawing of each finish before the next begins: drawn in software, a
 * frame would otherwise wait for the one before it, and the waiting would count as script.
 */
export async function measureFrames(page: Page, panPixels: number) {
  const all = await page.evaluate(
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
  return all.slice(WARM_UP_FRAMES);
}
