import { createHash, randomBytes } from 'node:crypto';
import { join } from 'node:path';
import type { DesktopBridge } from '@/app/shells/desktopBridge';
import { BROWSER_DISPLAY_NAME, MATCHMAKER_PATH, REQUEST_MARKER_HEADER } from '@/server/protocol/lobby';
import { DataFolder } from './DataFolder';

const SEED_BYTES = 24;
const SIGN_IN_TIMEOUT_MS = 20_000;

/** An account is whoever knows its seed. Each address gets another, so that no host can pass for the player elsewhere. */
async function findSeed(dataFolder: string, address: string): Promise<string> {
  const seeds = new DataFolder(join(dataFolder, 'seeds'), '.txt');
  const name = createHash('sha256').update(address).digest('hex');
  if (!(await seeds.list()).includes(name)) await seeds.write(name, randomBytes(SEED_BYTES).toString('base64'));
  return String(await seeds.read(name));
}

/** Signs in at the matchmaker of that origin. The page gets user and token, and never the seed. */
export async function signIn(dataFolder: string, origin: string): ReturnType<DesktopBridge['login']> {
  const response = await fetch(`${origin}${MATCHMAKER_PATH}/auth/dev`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', [REQUEST_MARKER_HEADER]: 'KestrovaDesktop' },
    body: JSON.stringify({ seed: await findSeed(dataFolder, origin), displayName: BROWSER_DISPLAY_NAME }),
    redirect: 'error',
    signal: AbortSignal.timeout(SIGN_IN_TIMEOUT_MS),
  });
  if (!response.ok) throw new Error(`${origin} refused the sign-in with ${response.status}.`);
  const { user, gameToken } = await response.json();
  return { user, gameToken };
}
