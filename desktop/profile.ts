// Where the window keeps the player's settings.
import { once } from 'node:events';
import { mkdir, mkdtemp, readlink, rm, writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** With less room than this, Chromium may not even open its window. */
const PROBE_BYTES = 1_000_000;

/** A running Chromium listens at the socket to which this link leads. Windows has none, and a log of Chromium's must do. */
async function isInUse(profile: string): Promise<boolean> {
  const address = await readlink(join(profile, 'SingletonSocket')).catch(() => undefined);
  if (!address) return false;
  const socket = connect(address);
  return once(socket, 'connect')
    .then(
      () => true,
      () => false,
    )
    .finally(() => socket.destroy());
}

/** The profile in the data folder or, when nothing can be written there, one for this time only. */
export async function openProfile(dataFolder: string): Promise<string> {
  const profile = join(dataFolder, 'profile');
  if (await isInUse(profile)) throw new Error(`Another window of Kestrova is open with the data folder ${dataFolder}.`);
  const probe = join(profile, 'probe');
  try {
    await mkdir(profile, { recursive: true });
    await writeFile(probe, Buffer.alloc(PROBE_BYTES));
    return profile;
  } catch (error) {
    const reason = error instanceof Error ? error.message : error;
    console.error(`Settings and saved games will be lost when the window closes: ${reason}`);
    return mkdtemp(join(tmpdir(), 'kestrova-profile-'));
  } finally {
    await rm(probe, { force: true }).catch(() => {});
  }
}
