/*
 * Chooses how the player signs in by the shell around the page, then starts the login. A desktop
 * bridge is asked for first, then the phone's game login; a page with neither uses a seed from its
 * settings. startSigningIn stores the choice in auth.platform before it starts loginStarter.
 */
import { notify } from '@kyvg/vue3-notification';
import { auth, type SignInPlatform } from '@/server/online/auth';
import { loginStarter } from '@/server/online/loginStarter';
import { onlineSettings } from '@/server/online/serverEndpoints';
import { getDesktopBridge } from '../shells/desktopBridge';
import { getPhoneShell } from '../shells/phoneShell';
import { loadText, writeSetting } from '../store/settings';
import { store } from '../store/store';

/**
 * A multiple of three, so the Base64 text has 32 characters and no padding.
 */
const SEED_BYTES = 24;

/** A browser's account is whoever knows this secret, so each browser makes its own and keeps it. */
function ownSeed(): string {
  const kept = loadText('signInSeed');
  if (kept) return kept;
  const seed = btoa(String.fromCharCode(...crypto.getRandomValues(new Uint8Array(SEED_BYTES))));
  writeSetting('signInSeed', seed);
  return seed;
}

function findPlatform(): SignInPlatform {
  const bridge = getDesktopBridge();
  if (bridge) return { kind: 'desktop', getAuth: () => bridge.getAuth(), login: () => bridge.login() };
  const googlePlayGames = getPhoneShell()?.GameLogin;
  // A developer seed wins, and then no seed of the browser's own is made or stored.
  if (!googlePlayGames) return { kind: 'browser', seed: onlineSettings.developerSeed || ownSeed() };
  return {
    kind: 'phone',
    getGooglePlayGamesAuthCode: async () => (await googlePlayGames.signIn()).authCode,
    promptGooglePlayGamesSignIn: () => googlePlayGames.promptSignIn(),
  };
}

export function startSigningIn(): void {
  auth.platform = findPlatform();
  loginStarter.start(store, notify);
}
