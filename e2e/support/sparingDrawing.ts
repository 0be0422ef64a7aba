// Drawn in software, a map takes several cores, and a test looks at a handful of its frames. So every frame runs all of
// its script, but the graphics calls that would fill the screen are made only for a screenshot.
import type { Page } from 'playwright-core';

declare global {
  interface Window {
    drawsEveryFrame?: boolean;
  }
}

export async function drawOnlyForScreenshots(page: Page): Promise<void> {
  await page.addInitScript(leaveOutUnseenFrames);
  const takeScreenshot = page.screenshot.bind(page);
  page.screenshot = async (options) => {
    await page.evaluate(drawNow);
    return takeScreenshot(options);
  };
}

/** For whoever measures frames. Holds for this page and after its reloads. */
export async function drawEveryFrame(page: Page): Promise<void> {
  const script = 'window.drawsEveryFrame = true';
  await Promise.all([page.addInitScript(script), page.evaluate(script)]);
}

/** For whoever never looks at the map: not even the renderer's script runs from now on. */
export function stopRendering(page: Page): Promise<void> {
  return page.evaluate(() => {
    window.kestrovaTest.clientGame.renderer.render = () => {};
  });
}

function drawNow(): void {
  const game = window.kestrovaTest?.clientGame;
  if (!game?.isLoaded || window.drawsEveryFrame) return;
  window.drawsEveryFrame = true;
  game.renderer.render(game.stage);
  window.drawsEveryFrame = false;
}

function leaveOutUnseenFrames(): void {
  let isUnseen = false;
  const gl = WebGL2RenderingContext.prototype;
  for (const name of [
    'clear',
    'drawArrays',
    'drawElements',
    'drawArraysInstanced',
    'drawElementsInstanced',
    'blitFramebuffer',
  ]) {
    const call = Reflect.get(gl, name);
    Reflect.set(gl, name, function (this: WebGL2RenderingContext, ...args: unknown[]) {
      if (!isUnseen) call.apply(this, args);
    });
  }

  // The canvas enters the page as soon as the renderer exists. What is drawn into textures is needed later, and stays.
  const canvasWatch = new MutationObserver(() => {
    const game = window.kestrovaTest?.clientGame;
    if (!game?.renderer) return;
    canvasWatch.disconnect();
    game.renderer.render = new Proxy(game.renderer.render, {
      apply(render, renderer, args) {
        isUnseen = args[0] === game.stage && !window.drawsEveryFrame;
        try {
          Reflect.apply(render, renderer, args);
        } finally {
          isUnseen = false;
        }
      },
    });
  });
  canvasWatch.observe(document, { childList: true, subtree: true });
}
