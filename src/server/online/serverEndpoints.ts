// The deployment settings of online play, given at build time. Unset, the services are those beside the page.

import { MATCHMAKER_PATH, RELAY_PATH } from '../protocol/lobby';

interface Endpoints {
  /** Every path of the matchmaker is appended to this. */
  matchmakerIp: string;
  relayUrl: string;
}

const setting = (value: unknown): string => (typeof value === 'string' ? value : '');

function endpoints(matchmakerIp: unknown, relayUrl: unknown): Endpoints {
  const origin = globalThis.location?.origin ?? '';
  return {
    matchmakerIp: setting(matchmakerIp) || origin + MATCHMAKER_PATH,
    relayUrl: setting(relayUrl) || origin.replace(/^http/, 'ws') + RELAY_PATH,
  };
}

export const serverEndpoints = {
  development: endpoints(null, null),
  staging: endpoints(import.meta.env.VITE_STAGING_MATCHMAKER_URL, import.meta.env.VITE_STAGING_RELAY_URL),
  production: endpoints(import.meta.env.VITE_MATCHMAKER_URL, import.meta.env.VITE_RELAY_URL),
};

export const onlineSettings = {
  requestMarker: setting(import.meta.env.VITE_REQUEST_MARKER) || 'KestrovaMatchmakerClient1',
  /** Official servers lie under this domain. Without one, none is trusted. */
  officialServerDomain: setting(import.meta.env.VITE_OFFICIAL_SERVER_DOMAIN),
  /** For development only: all browsers that sign in with one seed share one account. */
  developerSeed: setting(import.meta.env.VITE_DEVELOPER_SIGN_IN_SEED),
};
