// @vitest-environment happy-dom
import { generateKeyPairSync, sign } from 'node:crypto';
import { expect, it, onTestFinished, vi } from 'vitest';
import { deployment } from '../page/deployment';
import type { PhoneShell } from '../shells/phoneShell';
import { Store } from '../store/store';
import { applyLiveUpdate } from './liveUpdate';

it('starts as it is when a download makes no progress, and leaves a late one for the next start', async () => {
  // Only these two are faked: the wait below needs a real setImmediate while the signature is
  // being checked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  vi.spyOn(console, 'warn').mockReturnValue();
  const { privateKey, publicKey } = generateKeyPairSync('ed25519');
  // Everything here lets the offer through: the build id differs from 'builtin', the native
  // version '1' meets the minimum, and an empty list of files is well formed.
  const manifest = Buffer.from(JSON.stringify({ buildId: 'newer', minNativeVersion: '1', files: {} }));
  const signature = sign(null, manifest, privateKey).toString('base64');
  vi.stubGlobal('fetch', async (url: string) => new Response(url === 'signature' ? signature : manifest));
  // Each setting must be filled, or the update is skipped. The key's `x` in JWK form is the raw
  // public key in base64url, turned into the hex that the updater reads.
  deployment.updates = {
    manifestUrl: 'manifest',
    signatureUrl: 'signature',
    filesUrl: 'files',
    publicKey: Buffer.from(publicKey.export({ format: 'jwk' }).x ?? '', 'base64url').toString('hex'),
  };

  // Both are replaced once the updater hands over its listener and starts the download, so that
  // the test decides when progress and the finished build come in.
  let report = (_: { percent: number }) => {};
  let arrive = (_: { id: string }) => {};
  const set = vi.fn();
  const LiveUpdater = {
    notifyAppReady: async () => {},
    current: async () => ({ bundle: { version: 'builtin' }, native: '1' }),
    getFailedUpdate: async () => null,
    addListener: async (_: string, handler: typeof report) => {
      report = handler;
      return { remove() {} };
    },
    download: vi.fn(() => new Promise<{ id: string }>((resolve) => (arrive = resolve))),
    set,
  };
  window.phoneShell = { isNativePlatform: () => true, LiveUpdater } as Partial<PhoneShell> as PhoneShell;

  let hasStarted = false;
  void applyLiveUpdate(new Store(), String).then(() => (hasStarted = true));
  // The signature is checked off the thread, in real time.
  while (LiveUpdater.download.mock.calls.length === 0) await new Promise(setImmediate);
  // The report at 25 s starts the 30 s anew, so the stall is due at 55 s: at 50 s the start still
  // waits, and 5 s later it goes ahead.
  await vi.advanceTimersByTimeAsync(25_000);
  report({ percent: 10 });
  await vi.advanceTimersByTimeAsync(25_000);
  expect(hasStarted).toBe(false);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(hasStarted).toBe(true);
  // The race is already lost by now, so the late build must not be set.
  arrive({ id: 'newer' });
  await vi.advanceTimersByTimeAsync(0);
  expect(set).not.toHaveBeenCalled();
});
