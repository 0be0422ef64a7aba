// Gives the page what the desktop shell would: mods from real folders, saves in a folder, and an account.

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserContextOptions } from 'playwright-core';
import { signIn } from '../../desktop/account';
import { createStorage } from '../../desktop/storage';
import { type Visit, visit } from './browser';

export const SAMPLE_MOD = 'mods/oil-and-armour';

export interface ModdedVisit extends Visit {
  /** Whatever the page has written under "[mods]". */
  modLog: string[];
}

/** @param folders of the mods, from the project's root and in load order. */
export async function visitWithMods(
  siteUrl: string,
  folders: string[],
  options: BrowserContextOptions = {},
  moreOperations: Record<string, (...args: never[]) => unknown> = {},
): Promise<ModdedVisit> {
  // A new folder for each visit, so saves and the account of one never show up in another. `close`
  // removes it.
  const dataFolder = mkdtempSync(join(tmpdir(), 'kestrova-shell-'));
  const account = await signIn(dataFolder, new URL(siteUrl).origin);
  const operations = {
    ...createStorage(dataFolder),
    getAuth: () => account,
    // The site's address ends in a slash, so "mods/oil-and-armour" becomes a path
    // "/mods/oil-and-armour/main.js", which the route below answers.
    getEnabledModsScriptUrls: () => folders.map((name) => ({ name, scriptUrl: `${siteUrl}${name}/main.js` })),
    getModHash: () => folders.join() || null,
    getModNames: () => folders,
    ...moreOperations,
  };

  // Starts on an empty page, because the route, the exposed functions and the init script must be
  // in place before the site's own scripts run.
  const visited = await visit('about:blank', options);
  const { page } = visited;
  const modLog: string[] = [];
  page.on('console', (message) => message.text().startsWith('[mods]') && modLog.push(message.text()));
  await page.route(/\/mods\/[\w-]+\/[\w.]+$/, async (route) => {
    // Without its leading slash the path is relative to the working directory, so the tests must
    // run from the project's root. A file that cannot be read becomes a 404.
    const path = new URL(route.request().url()).pathname.slice(1);
    await route.fulfill({ path }).catch(() => route.fulfill({ status: 404 }));
  });
  for (const [name, operation] of Object.entries(operations)) await page.exposeFunction(`shell_${name}`, operation);
  // Functions cannot be passed into an init script, but their names can: it collects the exposed
  // `shell_` functions into one bridge object.
  await page.addInitScript((names) => {
    const desktopBridge = Object.fromEntries(names.map((name) => [name, Reflect.get(window, `shell_${name}`)]));
    Object.assign(window, { desktopBridge });
  }, Object.keys(operations));
  await page.goto(siteUrl);

  async function close(): Promise<void> {
    await visited.close();
    rmSync(dataFolder, { recursive: true });
  }
  return { ...visited, modLog, close };
}
