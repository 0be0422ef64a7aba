// The desktop shell: serves the launcher, the game and the mods on loopback, and gives its window the bridge.
import type { IncomingMessage } from 'node:http';
import { Hono } from 'hono';
import type { Page } from 'playwright-core';
import type { DesktopBridge } from '@/app/shells/desktopBridge';
import { openServices } from '../services/openServices';
import type { Shelf } from '../services/site/FileShelf';
import { pageRoutes, sendFile } from '../services/site/fileRoutes';
import { openSite } from '../services/site/openSite';
import { signIn } from './account';
import { FriendsServices } from './FriendsServices';
import { KeptList } from './KeptList';
import { ModFolder } from './ModFolder';
import { openProfile } from './profile';
import { GAME_PATH, LAUNCHER_PATH, ShellWindow } from './ShellWindow';
import { createStorage } from './storage';

const LOOPBACK = '127.0.0.1';

export interface ShellSettings {
  port: number;
  /** Asked for the built page once the port is taken. */
  openPage(): Promise<Shelf>;
  dataFolder: string;
  modsFolder: string;
  /** Of a friend's `npm start`. Without one, the shell runs the matchmaker and the relay itself. */
  friendsAddress?: URL;
  isHeadless: boolean;
}

export interface Shell {
  origin: string;
  page: Page;
  /** Settles once the window is closed and the port is free again. */
  ended: Promise<void>;
  quit(): Promise<void>;
}

/** A stranger's name can resolve to loopback, and a stranger's page can ask for any address: neither gets an answer. */
function comesFromOwnPage({ headers, socket }: IncomingMessage): boolean {
  const host = `${LOOPBACK}:${socket.localPort}`;
  return (
    headers.host === host &&
    [undefined, `http://${host}`].includes(headers.origin) &&
    [undefined, 'none', 'same-origin'].includes(headers['sec-fetch-site'])
  );
}

function shellRoutes(page: Shelf, mods: ModFolder) {
  return new Hono()
    .get('/mods/:id/:path{.+}', async (context) => {
      const { id, path } = context.req.param();
      const file = await mods.findFile(id, path);
      return file ? sendFile(context, file, path) : context.notFound();
    })
    .route('/', pageRoutes(page));
}

function createBridge(settings: ShellSettings, origin: string, mods: ModFolder, window: ShellWindow) {
  const { dataFolder, friendsAddress } = settings;
  const achievements = new KeptList(dataFolder, 'achievements');
  return {
    ...createStorage(dataFolder),
    getAuth: async () => ({ user: null }),
    login: () => signIn(dataFolder, friendsAddress?.origin ?? origin),

    getEnabledModsScriptUrls: async () =>
      (await mods.getRunning()).map(({ id, name }) => ({
        name,
        scriptUrl: `${origin}/mods/${encodeURIComponent(id)}/main.js`,
      })),
    getModHash: () => mods.getHash(),
    getModNames: async () => (await mods.getRunning()).map(({ name, version }) => `${name} ${version}`),

    steamIsAchievementUnlocked: async (id) => (await achievements.read()).includes(id),
    steamUnlockAchievement: (id) => achievements.set(id, true),

    getInstalledMods: () => mods.getInstalled(),
    setModEnabled: (id, isEnabled) => mods.setEnabled(id, isEnabled),
    getWorkshopTags: async () => [],
    async startGameFromLauncher() {
      await window.setState('maximized');
      // In the launcher's place, so that no back button leads to it out of a running game.
      await window.page.evaluate((url) => location.replace(url), origin + GAME_PATH);
    },
    minimizeLauncher: () => window.setState('minimized'),
    requestQuit: () => window.close(),
    onDevToolsOpened: () => window.waitForDevTools(),
  } satisfies DesktopBridge;
}

/** Resolves when the launcher is on the screen. A port that is taken fails before any window opens. */
export async function openShell(settings: ShellSettings): Promise<Shell> {
  const { port, openPage, dataFolder, modsFolder, friendsAddress, isHeadless } = settings;
  const profile = await openProfile(dataFolder);
  const mods = new ModFolder(modsFolder, dataFolder);
  const online = friendsAddress ? new FriendsServices(friendsAddress) : openServices(dataFolder);
  const pages = async () => shellRoutes(await openPage(), mods);
  const site = await openSite({ host: LOOPBACK, port, online, pages, admits: comesFromOwnPage });
  const origin = `http://${LOOPBACK}:${site.port}`;

  const window = await ShellWindow.open(profile, isHeadless).catch(async (error) => {
    await site.close();
    throw error;
  });
  const ended = window.closed.then(() => window.close()).then(site.close);
  const quit = () => window.close().then(() => ended);
  try {
    await window.offerBridge(origin, createBridge(settings, origin, mods, window));
    await window.page.goto(origin + LAUNCHER_PATH);
  } catch (error) {
    await quit();
    throw error;
  }
  return { origin, page: window.page, ended, quit };
}
