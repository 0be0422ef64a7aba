/*
 * Orders the games of the lobby and words what is said of each. A score is computed per game from
 * its players, its age and its type, and depends on the time passed in, so the same list can
 * change its order from one poll to the next.
 */
import { fillText } from '@/localisation/placeholders';
import type { StringTable } from '@/localisation/StringTable';
import type { LobbyServer } from '@/server/protocol/lobby';

const MINUTE_MS = 60_000;
const SCORE_PER_PLAYER = 100;
const OFFICIAL_FACTOR = 1.25;
const RECENCY = { score: 100, halfLifeMinutes: 20 };
/** While a game waits for players the bonus halves in these minutes; once it runs, it is gone in them. */
const NEWNESS = { score: 500, minutes: 5 };

export const hasStarted = (server: LobbyServer) => server.gameState === 'game_started';

function scoreOf(server: LobbyServer, now: number): number {
  const minutesSince = (time: number) => (now - time) / MINUTE_MS;
  let recency = RECENCY.score;
  let newness = 0;
  if (hasStarted(server) && server.gameStartedAt) {
    // A running game of 20 minutes has 50 left of its recency and no newness; at 2.5 minutes the
    // newness is 250.
    const minutes = minutesSince(server.gameStartedAt);
    recency *= 0.5 ** (minutes / RECENCY.halfLifeMinutes);
    newness = NEWNESS.score * Math.max(0, 1 - minutes / NEWNESS.minutes);
  } else if (!hasStarted(server) && server.createdAt) {
    // Waiting games keep the full recency of 100, and their newness is 500 at first, 250 after 5
    // minutes and 125 after 10.
    newness = NEWNESS.score * 0.5 ** (minutesSince(server.createdAt) / NEWNESS.minutes);
  }
  const factor = server.serverType === 'official' ? OFFICIAL_FACTOR : 1;
  // The official factor leaves the newness out.
  return (SCORE_PER_PLAYER * server.playerCount + recency) * factor + newness;
}

/** Full games and fresh ones first. */
export function rankLobbyServers(servers: readonly LobbyServer[], now: number): LobbyServer[] {
  // Sorts a copy, since `sort` works in place.
  return [...servers].sort((a, b) => scoreOf(b, now) - scoreOf(a, now));
}

export function matchesModHash(server: LobbyServer, ownModHash: string | null): boolean {
  // A game without a hash matches a player whose own is null.
  return (server.modHash || null) === ownModHash;
}

export function getServerModsLabel(server: LobbyServer | null, strings: StringTable): string {
  return server?.modHash ? strings.multiplayerDifferentMods : strings.multiplayerUnmodded;
}

export function getServerStatusText(
  server: LobbyServer,
  strings: StringTable,
  now: number,
  formatNumber: (value: number) => string,
): string {
  if (!hasStarted(server) || !server.gameStartedAt) return strings.multiplayerStatusWaiting;
  // The matchmaker's clock may be ahead of this one.
  const minutes = formatNumber(Math.max(0, Math.floor((now - server.gameStartedAt) / MINUTE_MS)));
  // Loose equality catches null and undefined, while a speed of 0 is still shown.
  if (server.gameSpeed == null) return fillText(strings.multiplayerStatusPlaying, minutes);
  return fillText(strings.multiplayerStatusPlayingAtSpeed, formatNumber(server.gameSpeed), minutes);
}
