/*
 * Turns a listed game into connection settings: a relay channel for a custom game that has one,
 * otherwise a direct address that must pass the protocol and domain checks.
 */
import type { GameAddress } from '../protocol/lobby';
import type { ConnectionConfig } from '../session';
import { onlineSettings, serverEndpoints } from './serverEndpoints';

/** How to join a game; null when its address is one that the player's token must not be sent to. */
export function chooseConnection(game: GameAddress, pageHost: string, isPhoneApp: boolean): ConnectionConfig | null {
  if (game.serverType === 'custom' && game.relayChannelId) {
    return { type: 'relay_join', relayUrl: serverEndpoints.production.relayUrl, relayChannelId: game.relayChannelId };
  }
  const isLocalPage = (pageHost === 'localhost' && !isPhoneApp) || pageHost.includes('192.168.');
  const address = (isLocalPage ? game.ip : game.ip_ssl) ?? '';
  // Parsing yields null for a missing address too, since that has become an empty string.
  const url = parseAddress(address);
  if (!url) {
    console.error('[game] Rejected invalid address:', address);
    return null;
  }
  const domain = onlineSettings.officialServerDomain;
  const isFitProtocol = url.protocol === 'wss:' || (isLocalPage && url.protocol === 'ws:');
  // The leading dot demands a true subdomain: for the domain "d.test", "a.d.test" passes but
  // "xd.test" does not. With no domain configured, every direct address is refused.
  if (!isFitProtocol || !domain || !url.hostname.endsWith(`.${domain}`)) {
    console.error('[game] Rejected connection to untrusted address:', address);
    return null;
  }
  return { type: 'direct_official', address, joinCode: game.joinCode };
}

function parseAddress(address: string): URL | null {
  try {
    return new URL(address);
  } catch {
    return null;
  }
}
