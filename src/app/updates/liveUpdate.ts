// In the phone app, before anything is shown: takes a newer build of the page, if its publisher has signed it.

import { etc, verifyAsync } from '@noble/ed25519';
import { fillText } from '@/localisation/placeholders';
import type { numFormat } from '../formatting/numFormat';
import { deployment, getReleaseId } from '../page/deployment';
import { showLoadingText } from '../page/loadingText';
import { reportCrash } from '../reporting/crashReporter';
import { getPhoneShell, type LiveUpdater } from '../shells/phoneShell';
import type { Store } from '../store/store';
import { isVersionAtLeast, readManifest, type UpdateManifest } from './manifest';

/** The player looks at the loading text meanwhile. */
const FETCH_TIMEOUT_MS = 10_000;
/**
 * Counts from the last sign of progress, not from the start: a slow download may take longer in
 * all, as long as it keeps reporting.
 */
const STALL_TIMEOUT_MS = 30_000;
const SIGNATURE_BYTES = 64;

/** Never fails: whatever goes wrong, the build that is in place starts. */
export async function applyLiveUpdate(store: Store, format: typeof numFormat): Promise<void> {
  const updater = getPhoneShell()?.LiveUpdater;
  if (!updater) return;
  try {
    await updater.notifyAppReady();
    // One setting left empty turns updates off for this deployment, without a warning.
    if (!Object.values(deployment.updates).every(Boolean)) return;
    const manifest = await fetchSignedManifest();
    if (!(await isWorthInstalling(manifest, updater))) return;
    await install(manifest, updater, (percent) => {
      const share = format(percent / 100, { percent: true, maxFractionDigits: 0 });
      showLoadingText(fillText(store.state.localizedStrings.updaterDownloading, share));
    });
  } catch (error) {
    console.warn('[updater] Starting without an update:', error);
    reportCrash(error);
  }
}

async function fetchBytes(url: string): Promise<Uint8Array> {
  const response = await fetch(url, { cache: 'no-store', signal: AbortSignal.timeout(FETCH_TIMEOUT_MS) });
  if (!response.ok) throw new Error(`${url} answered with ${response.status}`);
  return new Uint8Array(await response.arrayBuffer());
}

async function fetchSignedManifest(): Promise<UpdateManifest> {
  const { manifestUrl, signatureUrl } = deployment.updates;
  const [manifest, signatureFile] = await Promise.all([fetchBytes(manifestUrl), fetchBytes(signatureUrl)]);
  // Malformed base64 or an unreadable key throws in there. Both count as a failed check, so the
  // manifest is parsed only after its signature has held.
  const isGenuine = await isSignedByPublisher(manifest, signatureFile).catch(() => false);
  if (!isGenuine) throw new Error('The update manifest failed signature verification');
  return readManifest(manifest);
}

/**
 * The signature covers the bytes as they were served, so they are checked before any decoding. The
 * signature file is base64 text, and trimming drops a closing line break.
 */
async function isSignedByPublisher(manifest: Uint8Array, signatureFile: Uint8Array): Promise<boolean> {
  const base64 = new TextDecoder().decode(signatureFile).trim();
  const signature = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  if (signature.length !== SIGNATURE_BYTES) return false;
  // `zip215: false` asks for the stricter RFC 8032 rules in place of the library's default.
  return verifyAsync(signature, manifest, etc.hexToBytes(deployment.updates.publicKey), { zip215: false });
}

async function isWorthInstalling({ buildId, minNativeVersion }: UpdateManifest, updater: LiveUpdater) {
  const { bundle, native } = await updater.current();
  if (buildId === getReleaseId() || buildId === bundle.version) return false;
  // The page cannot replace the native shell around it: a build that needs 1.10 is passed over on
  // 1.9.
  if (!isVersionAtLeast(native, minNativeVersion)) return false;
  // A build that has failed on this phone is not fetched again; another build id gets its chance.
  // Without a failed one the left side is undefined, and the answer is true.
  return (await updater.getFailedUpdate())?.bundle.version !== buildId;
}

async function install({ buildId, files }: UpdateManifest, updater: LiveUpdater, show: (percent: number) => void) {
  const { manifestUrl, filesUrl } = deployment.updates;
  // Names are encoded one by one so that the slashes between them survive: 'files/' and 'img/a
  // b.png' give 'files/img/a%20b.png'.
  const manifest = Object.entries(files).map(([path, { sha256 }]) => ({
    path,
    sha256,
    url: [filesUrl.replace(/\/$/, ''), ...path.split('/').map(encodeURIComponent)].join('/'),
  }));
  const watch = new StallWatch();
  const progress = await updater.addListener('download', ({ percent }) => {
    watch.renew();
    show(percent);
  });
  try {
    // A build that arrives after all is left for the next start: to set it would reload a running game.
    const { id } = await Promise.race([
      updater.download({ url: manifestUrl, version: buildId, manifest }),
      watch.stalled,
    ]);
    // Reached only if the download wins the race. A stall throws instead, and applyLiveUpdate
    // starts the build in place.
    await updater.set({ id });
  } finally {
    watch.end();
    // A download that goes on after a stall would otherwise keep changing the loading text.
    await progress.remove();
  }
}

class StallWatch {
  private timer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Has to stand above `stalled`: the promise runs its callback at once and puts `reject` here,
   * and an initializer further down would overwrite it with the empty function.
   */
  private fail: (reason: Error) => void = () => {};
  readonly stalled = new Promise<never>((_, reject) => {
    this.fail = reject;
  });

  constructor() {
    this.renew();
  }

  /**
   * Drops the old timer before setting a new one, so that one at most is running. With a report at
   * 25 s, the failure moves from 30 s to 55 s.
   */
  renew(): void {
    this.end();
    this.timer = setTimeout(() => this.fail(new Error('The download has stalled')), STALL_TIMEOUT_MS);
  }

  end(): void {
    clearTimeout(this.timer);
  }
}
