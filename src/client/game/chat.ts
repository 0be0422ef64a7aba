/*
 * Carries chat lines both ways between the network and the chat box, and commits what the chat and
 * the player list show to the store. A received record becomes text and is checked for length; if
 * a player spoke it, it is also held against the block list, censored and labelled before it goes
 * out as a 'chat-message' event. A line typed here first waits in a queue, and is echoed as the
 * same event at the moment it is sent. The methods run with the game as their this, which also
 * keeps the last signature of the countries.
 */
import type { ChatMessage } from '@/app/bus/events/company';
import { numFormat } from '@/app/formatting/numFormat';
import type { ChatCountryEntry, PlayerListEntry } from '@/app/snapshots/players';
import { fillText } from '@/localisation/placeholders';
import type {
  ConnectedPlayerData,
  KickVoteStatus,
  ServerChatMessage,
  SystemChatMessage,
} from '@/server/protocol/messages';
import { gameConfig } from '@/simulation/config/gameConfig';
import { censorProfanity } from '@/simulation/content/censorProfanity';
import type { ClientGame } from './ClientGame';

const DEVELOPER_GOLD = 0xffd700;
/** Two lines may reach the server closer together than they were sent. */
const JITTER_MS = 400;

type Speaker = Pick<ChatMessage, 'username' | 'usernameColor' | 'country'>;

/** The lines of the chat, and what the chat box and the player list know of the others. */
export class Chat {
  listenToChat(this: ClientGame): void {
    this.$globalEvents.$onEach({
      'send-chat-message': paced((text) => speak(this, text)),
      'request-player-list-data': () => this.updatePlayerListData(),
      'player-list-kick-vote': (targetSocketId) => this.networkCommunicator.sendKickVote(targetSocketId),
    });
  }

  onNewChatMessage(this: ClientGame, record: ServerChatMessage): void {
    // A record with a type is a system message, one without was spoken. The limit applies to the
    // finished text, so long names inside a system message count too.
    const text = record.type ? describeSystemRecord(this, record) : record.text;
    // A host may send lines that no server lets through, and a very long one would freeze the page.
    if (!text || text.length > gameConfig.chatMaxLength) return;
    if (record.type) {
      this.$globalEvents.$emit('chat-message', { text, type: 'system' });
      return;
    }
    // His own line was shown when he sent it, and comes back to him with everybody's.
    if (record.socketId === this.ownSocketId) return;
    // Blocking goes by player name, so a sender who is not in the map cannot be matched, and is
    // shown under his socket id.
    const sender = this.connectedPlayerMap.get(record.socketId);
    if (sender && this.$store.state.blockedPlayerNames.includes(sender.playerName)) return;
    const speaker = this.getChatMessageUsernameData(record.socketId);
    this.$globalEvents.$emit('chat-message', spokenLine(censorProfanity(text), speaker, record.isSpectator));
  }

  getChatMessageUsernameData(this: ClientGame, socketId: number | null): Speaker {
    const player = socketId === null ? undefined : this.connectedPlayerMap.get(socketId);
    // An unknown id of -4 gives the label [-4], with neither colour nor flag.
    if (!player) return { username: `[${socketId}]` };
    const country = this.gameProcessor.COUNTRIES.get(player.countryId);
    const crown = player.isHost ? '👑' : '';
    // The star wins over the crown when a host is also a developer, and a country's name takes the
    // place of the player's. The flag is copied, so a flag colour assigned later does not reach
    // this line.
    return {
      username: `${player.isDeveloper ? '⭐' : crown}[${country?.name ?? player.playerName}]`,
      usernameColor: player.isDeveloper ? DEVELOPER_GOLD : (country?.landColor ?? null),
      country: country ? { flagData: { ...country.flagData } } : null,
    };
  }

  /** Commits only a change, because each commit has the chat box rebuild its list of mentions. */
  updateChatGameData(this: ClientGame): void {
    if (this.gameSession.isSingleplayer) return;
    const entries: ChatCountryEntry[] = [...this.gameProcessor.COUNTRIES].map((country) => ({
      ...this.uiController.getCountryUiData(country),
      aiName: country.aiName,
    }));
    // Holds what makes a country look different in the chat. aiName is in the entries but not
    // here, so a change of it alone commits nothing.
    const signature = entries
      .map(({ id, name, playerName, landColor, flagData }) =>
        [id, name, playerName, landColor, ...Object.values(flagData)].join('|'),
      )
      .join(',');
    if (signature === this._chatCountriesSignature) return;
    this._chatCountriesSignature = signature;
    this.$store.commit('chatCountries', entries);
  }

  updatePlayerListData(this: ClientGame): void {
    if (this.gameSession.isSingleplayer) return;
    this.$store.commit('mpPlayers', [
      ...Array.from(this.connectedPlayerMap.values(), (player) => listEntryOf(this, player, false)),
      ...Array.from(this.disconnectedPlayerMap.values(), (player) => listEntryOf(this, player, true)),
    ]);
  }

  /** The host of a private game needs no vote. */
  updateCanKickInstantly(this: ClientGame): void {
    const { isClientHosted = false, isPublicGame } = this.gameSession;
    // All three must hold, and a session that does not say whether it is client-hosted counts as
    // one that is not.
    this.$store.commit('mpCanKickInstantly', this.isHost && isClientHosted && !isPublicGame);
  }

  onKickVotesUpdate(this: ClientGame, votes?: KickVoteStatus[] | null): void {
    const now = Date.now();
    // The time left is counted from the arrival of the message, so the deadline is in this
    // client's own clock: 30000 ms left at 1000000 gives 1030000. Null or undefined empties the
    // list.
    this.$store.commit(
      'mpKickVotes',
      (votes ?? []).map((vote) => ({ ...vote, expiresAt: now + vote.remainingMs })),
    );
  }
}

/** The server drops a line that follows the last too soon, so each waits for its turn. */
function paced(send: (text: string) => void): (text: string) => void {
  const waiting: string[] = [];
  let isResting = false;
  function sendNext(): void {
    const text = waiting.shift();
    // Stays true until a pause ends with nothing waiting, and only then may a new line go at once.
    // The test is for undefined, so an empty text takes its turn like any other.
    isResting = text !== undefined;
    if (text === undefined) return;
    // Set before sending, so that a send that throws still leaves a timer to go on with the queue.
    // Otherwise isResting would stay true and no later line would go out.
    window.setTimeout(sendNext, gameConfig.chatRateLimitMs + JITTER_MS);
    send(text);
  }
  return (text) => {
    waiting.push(text);
    if (!isResting) sendNext();
  };
}

function speak(game: ClientGame, text: string): void {
  // The label is made when the line's turn comes, not when it was typed, so it shows the player's
  // country at that moment.
  const echo = spokenLine(text, game.getChatMessageUsernameData(game.ownSocketId), game.isSpectator);
  game.$globalEvents.$emit('chat-message', { ...echo, ignoreSound: true });
  game.networkCommunicator.sendChatMessage(text);
}

function spokenLine(text: string, speaker: Speaker, isSpectator = false): ChatMessage {
  // A spectator's line keeps only the name of its speaker and drops his colour and flag.
  return isSpectator ? { text, type: 'spectator', username: speaker.username } : { text, type: 'player', ...speaker };
}

/** Undefined for a kind of record that only a newer server knows. */
function describeSystemRecord(game: ClientGame, record: SystemChatMessage): string | undefined {
  const { strings } = game.uiController;
  // Gives [Ann][Arland], or just [Ann] when no country in this world has the id.
  const labelOf = ({ playerName, countryId }: Pick<ConnectedPlayerData, 'playerName' | 'countryId'>) => {
    const country = game.gameProcessor.COUNTRIES.get(countryId);
    return `[${playerName}]${country ? `[${game.uiController.localizedCountryName(country)}]` : ''}`;
  };
  switch (record.type) {
    case 'system_lag':
      return fillText(strings.chatPlayerLagging, record.playerName, record.daysBehind);
    case 'system_host_migrated':
      return fillText(strings.chatHostMigrated, record.playerName);
    case 'system_game_ending':
      return fillText(strings.chatGameEndingWarning, record.monthsRemaining);
    case 'system_game_ended':
      return strings.chatGameEnded;
    case 'system_kick_vote': {
      const votes = [numFormat(record.voteCount), numFormat(record.requiredVotes)];
      return fillText(strings.chatKickVoteStarted, labelOf(record), ...votes);
    }
    case 'system_player_kicked':
      return fillText(strings.chatPlayerKicked, labelOf(record));
    case 'system_kick_vote_failed':
      return fillText(strings.chatKickVoteFailed, labelOf(record));
    case 'system_kick_vote_no_target':
      return strings.chatKickVoteNoTarget;
    case 'system_game_speed_changed':
      return fillText(strings.chatGameSpeedChanged, record.gameSpeed);
  }
}

function listEntryOf(game: ClientGame, player: ConnectedPlayerData, isDisconnected: boolean): PlayerListEntry {
  const { socketId, playerName, countryId, isHost, isDeveloper, isSpectator } = player;
  // The name is localized from this client's own world, not taken from the player's record. An id
  // without a country here is kept, but its name and flag are null.
  const country = game.gameProcessor.COUNTRIES.get(countryId);
  return {
    socketId,
    playerName,
    countryId,
    countryName: country ? game.uiController.localizedCountryName(country) : null,
    flagData: country ? { ...country.flagData } : null,
    isHost,
    isDeveloper,
    isSpectator,
    isSelf: socketId === game.ownSocketId,
    isDisconnected,
  };
}
