import type { LobbyAnswer, LobbyServer } from '@/server/protocol/lobby';
import { censorProfanity } from '@/simulation/content/censorProfanity';
import { gameVersion } from '@/simulation/version';
import type { Household } from '../limits/Households';
import { type JsonBytes, RecentAnswers } from './RecentAnswers';

/** Hosts report every two seconds. */
const ENTRY_LIFE_MS = 10_000;
const ANSWER_LIFE_MS = 1000;
const MAX_TEXT_LENGTH = 80;
/** All of one game's together. */
const MAX_MOD_NAMES_LENGTH = 1000;

/** Who hosts a channel of the relay at this moment. */
export type HostLookup = (channelId: string) => string | undefined;

interface Entry {
  server: LobbyServer;
  isPublic: boolean;
  hostId: string;
  household: Household;
  /** A host numbers his reports, since a later one can overtake an earlier. */
  increment: number;
  reportedAt: number;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.slice(0, MAX_TEXT_LENGTH) : '');
const numberOf = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : null);

function modNamesOf(names: unknown): string[] {
  let length = 0;
  const fits = (name: string) => {
    length += name.length;
    return name && length <= MAX_MOD_NAMES_LENGTH;
  };
  return Array.isArray(names) ? names.map(textOf).filter(fits) : [];
}

/** Takes from a report what the lobby shows, and believes none of its types. */
function describeGame(report: Record<string, unknown>, channelId: string, before?: LobbyServer): LobbyServer {
  const now = Date.now();
  const gameState = textOf(report.gameState);
  return {
    serverType: 'custom',
    relayChannelId: channelId,
    version: textOf(report.version),
    startingYear: numberOf(report.startingYear),
    scenarioName: textOf(report.scenarioName),
    serverName: censorProfanity(textOf(report.serverName) || textOf(report.hostName)),
    gameState,
    createdAt: before?.createdAt ?? now,
    gameStartedAt: gameState === 'game_started' ? (before?.gameStartedAt ?? now) : undefined,
    gameSpeed: numberOf(report.gameSpeed),
    playerCount: numberOf(report.playerCount) ?? 0,
    maxPlayers: numberOf(report.maxPlayers) ?? 0,
    modHash: textOf(report.modHash) || null,
    modNames: modNamesOf(report.modNames),
  };
}

/** The games whose hosts have lately reported them. */
export class Lobby {
  private readonly entries = new Map<string, Entry>();
  private readonly recentAnswers = new RecentAnswers(ANSWER_LIFE_MS);

  constructor(
    private readonly hostOf: HostLookup,
    private readonly gamesPerHousehold: number,
  ) {}

  /** False when the reporter is not the present host of the channel that he names. */
  report(hostId: string, household: Household, report: Record<string, unknown>): boolean {
    const channelId = textOf(report.relayChannelId);
    if (this.hostOf(channelId) !== hostId) return false;
    const before = this.entries.get(channelId);
    if (!before) this.forgetClosedChannels();
    const increment = numberOf(report.increment) ?? 0;
    if (before?.hostId === hostId && increment <= before.increment && isFresh(before)) return true;
    this.entries.set(channelId, {
      server: describeGame(report, channelId, before?.server),
      isPublic: report.isPublicGame === true,
      hostId,
      household,
      increment,
      reportedAt: Date.now(),
    });
    return true;
  }

  /** A `LobbyAnswer`. */
  answer(): JsonBytes {
    return this.recentAnswers.get('list', () => {
      const answer: LobbyAnswer = { version: gameVersion, servers: this.list() };
      return new TextEncoder().encode(JSON.stringify(answer));
    });
  }

  /** Of one household the oldest games. The others run on unlisted. */
  private list(): LobbyServer[] {
    this.forgetClosedChannels();
    const listed = new Map<Household, number>();
    const hasRoom = ({ household }: Entry) => {
      const count = (listed.get(household) ?? 0) + 1;
      listed.set(household, count);
      return count <= this.gamesPerHousehold;
    };
    const open = [...this.entries.values()].filter((entry) => entry.isPublic && isFresh(entry));
    return open.filter(hasRoom).map(({ server }) => server);
  }

  private forgetClosedChannels(): void {
    for (const channelId of this.entries.keys()) if (!this.hostOf(channelId)) this.entries.delete(channelId);
  }
}

const isFresh = ({ reportedAt }: Entry) => Date.now() - reportedAt < ENTRY_LIFE_MS;
