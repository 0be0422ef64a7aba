/*
 * Shows the launcher in an ordinary browser by giving its page a desktopBridge that answers with
 * fixed mods and tags. openLauncher comes first, and restartLauncher then changes the language by
 * a reload. The bridge survives this, because an init script runs again at each load.
 */
import type { Page } from 'playwright-core';
import type { InstalledMod } from '@/app/shells/launcherBridge';
import { click, scene, shown, worded } from './steps';

const mod = { author: 'A. Modder', version: '1.2.0', enabled: true, isWorkshopMod: false, missingDependencies: [] };
const MODS: InstalledMod[] = [
  { ...mod, id: 'oil', name: 'Oil and Armour' },
  { ...mod, id: 'winter', name: 'General Winter', enabled: false, workshopId: '1' },
  { ...mod, id: 'rails', name: 'Railways', isWorkshopMod: true, missingDependencies: ['Coal'] },
];
const TAGS = ['AI', 'Balance', 'Buildings', 'Gameplay', 'Resources & Economy', 'Total Conversion', 'Translation'];

export async function openLauncher(page: Page, siteUrl: string): Promise<void> {
  // This must come before goto, so that the bridge exists when the page's own scripts start.
  await page.addInitScript(`window.desktopBridge = {
    getInstalledMods: async () => ${JSON.stringify(MODS)},
    getWorkshopTags: async () => ${JSON.stringify(TAGS)},
    publishModToWorkshop: async () => ({ needsToAcceptAgreement: true }),
  }`);
  await page.goto(`${siteUrl}launcher.html`);
}

/** The launcher reads its language once. */
export async function restartLauncher(page: Page, language: string): Promise<void> {
  // The stored value is JSON in base64, so the quotes around the id are part of it.
  await page.evaluate((id) => localStorage.setItem('sg_1_languageId', btoa(JSON.stringify(id))), language);
  await page.reload();
}

export const launcherScenes = [
  scene('launcher', shown('.mod_row')),
  scene('launcher-publish', click('.publish')),
  scene('launcher-published', click('.publish'), click('.submit'), shown('.status.done')),
].map(worded);
