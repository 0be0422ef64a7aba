import { type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { findChromium } from '../../desktop/findChromium.mjs';
import { drawEveryFrame, drawOnlyForScreenshots } from './sparingDrawing';

const SOFTWARE_DRAWING = ['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader'];
/** Putting the panels together on an imitated graphics card takes four times as long as doing it plainly. */
const PLAIN_COMPOSITING = '--disable-gpu-compositing';
/** Drawing in software is slow, and slower still beside another test. */
const PATIENCE_MS = 60_000;

/** For tests with several pages, or that judge no picture. */
export const SMALL_WINDOW = { viewport: { width: 960, height: 540 } };
export const TINY_WINDOW = { viewport: { width: 800, height: 450 } };
export const PHONE = { viewport: { width: 844, height: 390 }, hasTouch: true, isMobile: true };
export const UPRIGHT_PHONE = { ...PHONE, viewport: { width: 390, height: 844 } };

export interface Visit {
  page: Page;
  /** Errors in the console, uncaught errors and failed requests, as they have come so far. */
  problems: string[];
  close(): Promise<void>;
}

export interface VisitOptions extends BrowserContextOptions {
  /** Everybody else has been through the tutorial, and is not asked about it. */
  isNewcomer?: boolean;
  /** Draws every frame, and by the same way as a player's browser. */
  isMeasured?: boolean;
}

/** Opens the page in a browser of its own: a page that is taken for hidden gets no frames. */
export async function visit(url: string, { isNewcomer, isMeasured, ...options }: VisitOptions = {}): Promise<Visit> {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: [...SOFTWARE_DRAWING, '--mute-audio', ...(isMeasured ? [] : [PLAIN_COMPOSITING])],
  });
  const page = await browser.newPage({ viewport: { width: 1280, height: 720 }, ...options });
  const problems = await prepareForTest(page, isNewcomer);
  if (isMeasured) await drawEveryFrame(page);
  await page.goto(url);
  return { page, problems, close: () => browser.close() };
}

/** Resolves with the list into which the page's problems go. */
export async function prepareForTest(page: Page, isNewcomer = false): Promise<string[]> {
  page.setDefaultTimeout(PATIENCE_MS);
  if (!isNewcomer) await rememberTutorialAsFinished(page);

  const problems: string[] = [];
  page.on('console', (message) => message.type() === 'error' && problems.push(message.text()));
  page.on('pageerror', (error) => problems.push(error.stack ?? error.message));
  page.on(
    'response',
    (response) => response.status() >= 400 && problems.push(`${response.status()} ${response.url()}`),
  );
  page.on('requestfailed', (request) => {
    const reason = request.failure()?.errorText;
    if (reason !== 'net::ERR_ABORTED') problems.push(`${reason} ${request.url()}`);
  });

  await drawOnlyForScreenshots(page);
  return problems;
}

/** For every page that is opened from now on. */
async function rememberTutorialAsFinished(page: Page): Promise<void> {
  await page.addInitScript(() => {
    if (location.protocol.startsWith('http')) localStorage.setItem('sg_1_tutorialFinished', btoa('true'));
  });
}
