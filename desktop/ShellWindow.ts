import { randomUUID } from 'node:crypto';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { findChromium } from './findChromium.mjs';

export const LAUNCHER_PATH = '/launcher.html';
export const GAME_PATH = '/';
const LAUNCHER_SIZE = '900,760';

export type Operations = Record<string, (...args: never[]) => unknown>;

/**
 * Runs in every document. The shell's own two get the bridge, and with it the secret that each call must show. A listener
 * cannot leave its page, so it waits there for the shell's answer.
 */
function installBridge({ addresses, names, secret }: { addresses: string[]; names: string[]; secret: string }): void {
  if (window !== window.top || !addresses.includes(location.origin + location.pathname)) return;
  const callShell = Reflect.get(window, 'callShell');
  const operations = names.map((name) => [
    name,
    (...args: unknown[]) =>
      typeof args[0] === 'function' ? callShell(secret, name, []).then(args[0]) : callShell(secret, name, args),
  ]);
  Object.assign(window, { desktopBridge: Object.fromEntries(operations) });
}

/**
 * Playwright answers a page's questions itself, and lets it believe that it never loses the focus. A game would be left
 * without "Leave site?", and would keep its sound and its held keys while the player is in another window.
 */
async function leaveToPlayer(page: Page): Promise<void> {
  page.context().on('dialog', () => {});
  const session = await page.context().newCDPSession(page);
  async function followRealFocus() {
    // Chromium lets a session end only a pretence that it has begun.
    for (const enabled of [true, false]) await session.send('Emulation.setFocusEmulationEnabled', { enabled });
  }
  page.on('domcontentloaded', () => followRealFocus().catch(() => {}));
}

/** The installed Chromium as an app window, with a profile of its own. */
export class ShellWindow {
  /** Settles when the player has closed the window, or the browser is gone. */
  readonly closed: Promise<unknown>;
  private closing: Promise<void> | undefined;

  private constructor(
    private readonly context: BrowserContext,
    readonly page: Page,
  ) {
    this.closed = new Promise((resolve) => page.once('close', resolve));
  }

  static async open(profileFolder: string, isHeadless: boolean): Promise<ShellWindow> {
    const context = await chromium.launchPersistentContext(profileFolder, {
      executablePath: findChromium(),
      headless: isHeadless,
      // Chromium refuses to run as root with its sandbox.
      chromiumSandbox: process.getuid?.() !== 0,
      // Empty at first: a page of ours must not start before it has its bridge.
      args: ['--app=data:text/html,<title>Kestrova</title><body bgcolor=black>', `--window-size=${LAUNCHER_SIZE}`],
      ignoreDefaultArgs: ['--enable-automation', 'about:blank'],
      viewport: null,
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
    });
    const page = context.pages()[0] ?? (await context.waitForEvent('page'));
    if (!isHeadless) await leaveToPlayer(page);
    return new ShellWindow(context, page);
  }

  /** The bridge has no port. It belongs to this window alone, not to one that a link opens. */
  async offerBridge(origin: string, operations: Operations): Promise<void> {
    const secret = randomUUID();
    const known = new Map(Object.entries(operations));
    await this.page.exposeBinding('callShell', ({ frame }, shownSecret: unknown, name: string, args: never[]) => {
      const operation = known.get(name);
      if (shownSecret !== secret || frame !== this.page.mainFrame() || !operation) throw new Error('Not allowed.');
      return operation(...args);
    });
    const addresses = [LAUNCHER_PATH, GAME_PATH].map((path) => origin + path);
    await this.page.addInitScript(installBridge, { addresses, names: [...known.keys()], secret });
  }

  async setState(windowState: 'minimized' | 'maximized'): Promise<void> {
    const session = await this.context.newCDPSession(this.page);
    const { windowId } = await session.send('Browser.getWindowForTarget');
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
    await session.detach();
  }

  /** Resolves at once while they are open. Chromium lists them as a page of their own. */
  async waitForDevTools(): Promise<void> {
    const session = await this.context.browser()?.newBrowserCDPSession();
    await new Promise<void>((resolve) => {
      session?.on('Target.targetCreated', ({ targetInfo }) => {
        if (targetInfo.url.startsWith('devtools:')) resolve();
      });
      session?.send('Target.setDiscoverTargets', { discover: true }).catch(() => {});
    });
    await session?.detach();
  }

  /** Waits for the browser to end, be it by this call, by an earlier one or by itself. */
  close(): Promise<void> {
    this.closing ??= this.context.close().catch(() => {});
    return this.closing;
  }
}
