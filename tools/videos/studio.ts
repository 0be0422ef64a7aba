// A page in which time passes only when the film asks for it.
import type { Page } from 'playwright-core';

/** Style animations follow no clock but the real one. */
const NO_ANIMATIONS = '*, ::before, ::after { transition: none !important; animation: none !important; }';
/** They would lie over most lessons. */
const DISTRACTIONS = `.tutorial_layer, .frame_rate, .captions, .news_wrapper, .build_queue, .floating_card,
  .selected_units_panel, .unit_controls_panel, .province_info_tooltip`;
const STEP_MS = 100;
const PATIENCE_MS = 120_000;

declare global {
  interface Window {
    runFrame(): void;
  }
}

/** The page's clock must have been installed before it loaded. */
export async function stopTime(page: Page): Promise<void> {
  await page.addStyleTag({ content: NO_ANIMATIONS });
  await page.evaluate(() => {
    // The server catches up only so many ticks in one frame, so it keeps frames of its own.
    const { pageEnvironment: server } = window.kestrovaTest;
    server.nextFrame = (run) => server.after(16, () => run(server.now()));
    const requests: FrameRequestCallback[] = [];
    window.requestAnimationFrame = (request) => -requests.push(request);
    window.runFrame = () => {
      for (const request of requests.splice(0)) request(performance.now());
    };
  });
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + PATIENCE_MS);
}

/** Hides the panels that distract, but for the one that a scene is about. Returns what brings them back. */
export async function clearTheScreen(page: Page, kept = 'body'): Promise<() => Promise<void>> {
  const style = await page.addStyleTag({ content: `:is(${DISTRACTIONS}):not(${kept}) { display: none !important; }` });
  return () => style.evaluate((element) => void element.parentNode?.removeChild(element));
}

/** One frame, however long. */
export async function advance(page: Page, ms: number): Promise<void> {
  await page.clock.runFor(ms);
  await page.evaluate(() => window.runFrame());
}

export async function skipTime(page: Page, ms: number): Promise<void> {
  for (let passed = 0; passed < ms; passed += STEP_MS) await advance(page, STEP_MS);
}

/** `condition` is asked in the page. */
export async function skipUntil(page: Page, condition: () => unknown): Promise<void> {
  for (let passed = 0; !(await page.evaluate(condition)); passed += STEP_MS) {
    if (passed > PATIENCE_MS) throw new Error(`It never came to ${condition}`);
    await skipTime(page, STEP_MS);
  }
}

/** Takes effect as time passes. */
export function askForSpeed(page: Page, speed: number): Promise<void> {
  return page.evaluate((wanted) => {
    const { globalEvents } = window.kestrovaTest;
    globalEvents.$emit('notification-speed-control-reset');
    globalEvents.$emit('click-game-speed-change', wanted);
  }, speed);
}
