import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { MENTION, mentionIds } from '../protocol/mentions';
import { messageCodes, type PlayerChatMessage, type SystemChatMessage } from '../protocol/messages';
import type { PlayerSocket } from '../transports/Transport';
import type { ServerGame } from './ServerGame';

const VOTE_KICK_COMMAND = '/votekick';
const DAY_MS = 86_400_000;

/** Relays the players' lines and announces what the server has to say. The clients make the words. */
export class Chat {
  handleNewChatMessage(this: ServerGame, socket: PlayerSocket, text: unknown): void {
    if (typeof text !== 'string' || text.length === 0 || text.length > gameConfig.chatMaxLength) return;
    const now = this.gameServer.environment.now();
    if (now - (socket._lastChatTime ?? -Infinity) < gameConfig.chatRateLimitMs) return;
    socket._lastChatTime = now;

    const others = [...this.SOCKETS].filter((other) => other !== socket);
    const line = { socketId: socket.id, text };
    if (text.trim().toLowerCase().startsWith(VOTE_KICK_COMMAND)) {
      this.handleVoteKickCommand(socket, text);
    } else if (socket.isSpectator) {
      const watchers = others.filter((other) => other.isSpectator);
      this.whisper({ ...line, isSpectator: true }, watchers);
    } else {
      const addressees = this.parseMentionedCountryIds(text, socket.country ?? null);
      const isAddressed = ({ country }: PlayerSocket) => country && addressees?.has(country.id);
      if (addressees) this.whisper(line, others.filter(isAddressed));
      else this.broadcast(messageCodes.CHAT_MESSAGE, line, others);
    }
  }

  /** To these alone, and so once for each. However many whisper, the ticks still get through. */
  whisper(this: ServerGame, line: PlayerChatMessage, listeners: PlayerSocket[]): void {
    const now = this.gameServer.environment.now();
    if (this.whispers.isOverdrawn(now)) return;
    const sentBytes = this.gameServer.measureSending(() => {
      for (const listener of listeners) this.gameServer.sendData(listener, messageCodes.CHAT_MESSAGE, line);
    });
    this.whispers.charge(now, sentBytes);
  }

  /** Null when the line is for everybody. A line to allies is for nobody when the sender has none. */
  parseMentionedCountryIds(this: ServerGame, text: string, sender: Country | null): Set<number> | null {
    const groups = [...text.matchAll(MENTION)].flatMap(([, digits]): Country[][] => {
      const id = Number(digits);
      if (id === mentionIds.ALLIES) return [[...(sender?.countriesAlliedWithSet ?? [])]];
      if (id === mentionIds.ENEMIES) return [[...(sender?.countriesAtWarWithSet ?? [])]];
      // A whisper to a country that has just fallen must not be told to everybody.
      const country = this.gameProcessor.resolveCountry(id);
      return country ? [[country]] : [];
    });
    return groups.length > 0 ? new Set(groups.flat().map(({ id }) => id)) : null;
  }

  broadcastSystemChatMessage(this: ServerGame, message: SystemChatMessage): void {
    this.broadcast(messageCodes.CHAT_MESSAGE, message, this.loadedSockets());
  }

  /** Warns everybody of a player whose machine falls behind. */
  handleClientTickReport(this: ServerGame, socket: PlayerSocket, clientTick: unknown): void {
    if (!this.isGameStarted || typeof clientTick !== 'number' || !(clientTick > 0)) return;
    const ticksBehind = this.gameProcessor.gameTickCounter - clientTick;
    const now = this.gameServer.environment.now();
    if (ticksBehind < gameConfig.clientLagThresholdTicks) return;
    if (now - (socket._lastLagWarningTime ?? -Infinity) < gameConfig.clientLagWarningIntervalMs) return;
    socket._lastLagWarningTime = now;
    this.broadcast(messageCodes.CHAT_MESSAGE, {
      type: 'system_lag',
      playerName: `${socket.playerName}[${socket.country?.name ?? ''}]`,
      daysBehind: Math.floor((ticksBehind * gameConfig.tickToRealLifeMs) / DAY_MS),
    });
  }
}
