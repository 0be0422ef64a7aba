// Gives the page what the desktop shell would: mods from real folders, saves in a folder, and an account.
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserContextOptions } from 'playwright-core';
import { createDesktopBridge } from '@/app/storage/testing/folderShells';
import { MATCHMAKER_PATH, REQUEST_MARKER_HEADER } from '@/server/protocol/lobby';
import { type Visit, visit } from './browser';

export const SAMPLE_MOD = 'mods/oil-and-armour';

export interface ModdedVisit extends Visit {
  /** Whatever the page has written under "[mods]". */
  modLog: string[];
}

async function signIn(siteUrl: string): Promise<unknown> {
  const response = await fetch(new URL(`${MATCHMAKER_PATH}/auth/dev`, siteUrl), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', [REQUEST_MARKER_HEADER]: 'test' },
    body: JSON.stringify({ seed: randomUUID(), displayName: 'Modder' }),
  });
  return response.json();
}

/** @param folders of the mods, from the project's root and in load order. */
export async function visitWithMods(
  siteUrl: string,
  folders: string[],
  options: BrowserContextOptions = {},
): Promise<ModdedVisit> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'kestrova-shell-'));
  const account = await signIn(siteUrl);
  const operations = {
    ...createDesktopBridge(dataFolder),
    getAuth: () => account,
    getEnabledModsScriptUrls: () => folders.map((name) => ({ name, scriptUrl: `${siteUrl}${name}/main.js` })),
    getModHash: () => folders.join() || null,
    getModNames: () => folders,
  };

  const visited = await visit('about:blank', options);
  const { page } = visited;
  const modLog: string[] = [];
  page.on('console', (message) => message.text().startsWith('[mods]') && modLog.push(message.text()));
  await page.route(/\/mods\/[\w-]+\/[\w.]+$/, async (route) => {
    const path = new URL(route.request().url()).pathname.slice(1);
    await route.fulfill({ path }).catch(() => route.fulfill({ status: 404 }));
  });
  for (const [name, operation] of Object.entries(operations)) await page.exposeFunction(`shell_${name}`, operation);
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
