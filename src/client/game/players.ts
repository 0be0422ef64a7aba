/*
 * Keeps two maps of players, connected and disconnected, in step with the server's messages. A
 * full list replaces both, while single updates and disconnects change one entry and may write a
 * system line to the chat. Every such message ends in onPlayersChanged, which derives the own
 * country, the human flags, the map tint and the lists on screen from the maps. The maps therefore
 * have to be up to date before it is called.
 */
import { fillText } from '@/localisation/placeholders';
import { MAX_NAME_LENGTH } from '@/server/playerNames';
import type { ConnectedPlayerData, messageCodes, ServerMessages } from '@/server/protocol/messages';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { actionTypes } from '@/simulation/orders/actions';
import type { ClientGame } from './ClientGame';

type PlayerDisconnect = ServerMessages[typeof messageCodes.CONNECTED_PLAYER_DISCONNECT];

/** This client's view of who is connected and who holds which country. */
export class Players {
  onConnectedPlayersFullList(this: ClientGame, list: Record<string, ConnectedPlayerData>): void {
    this.connectedPlayerMap.clear();
    this.disconnectedPlayerMap.clear();
    for (const [socketId, player] of Object.entries(list)) {
      const players = player.isDisconnected ? this.disconnectedPlayerMap : this.connectedPlayerMap;
      // Object keys arrive as text, but the maps are looked up with numeric ids such as
      // ownSocketId.
      players.set(Number(socketId), withBoundedName(player));
    }
    // Before onPlayersChanged, since updateOwnCountryFromConnectedPlayers skips spectators and so
    // needs the current status.
    followOwnRecord(this);
    this.onPlayersChanged();
  }

  onConnectedPlayerUpdate(this: ClientGame, update: ConnectedPlayerData): void {
    const player = withBoundedName(update);
    // Needs the old record to see what has changed, so it runs before the map is overwritten.
    announceUpdate(this, player, this.connectedPlayerMap.get(player.socketId));
    this.connectedPlayerMap.set(player.socketId, player);
    if (player.socketId === this.ownSocketId) followOwnRecord(this);
    this.onPlayersChanged();
  }

  onConnectedPlayerDisconnect(this: ClientGame, { socketId, disconnectedPlayer }: PlayerDisconnect): void {
    // A message with a record keeps the player listed as disconnected; one without it removes him
    // from that list as well.
    if (disconnectedPlayer) this.disconnectedPlayerMap.set(socketId, withBoundedName(disconnectedPlayer));
    else this.disconnectedPlayerMap.delete(socketId);
    const player = this.connectedPlayerMap.get(socketId);
    // A socket that is not in the connected map leaves without a chat line.
    if (player) {
      const text = fillText(this.$store.state.localizedStrings.chatPlayerDisconnected, player.playerName);
      this.$globalEvents.$emit('chat-message', { text, type: 'system' });
      this.connectedPlayerMap.delete(socketId);
    }
    this.onPlayersChanged();
  }

  onPlayersChanged(this: ClientGame): void {
    this.updateOwnCountryFromConnectedPlayers();
    this.updateCountryHumanStatus();
    this.countryController.markProvinceTintDirty();
    this.emitSelectableCountriesData();
    this.updateChatGameData();
    this.updatePlayerListData();
  }

  getPlayerNameForCountry(this: ClientGame, countryId: number): string | null {
    if (this.gameSession.isSingleplayer) return null;
    // Should several players hold the country, the one added to the map last gives the name.
    return (
      [...this.connectedPlayerMap.values()].findLast((player) => player.countryId === countryId)?.playerName ?? null
    );
  }

  updateOwnCountryFromConnectedPlayers(this: ClientGame): void {
    if (this.ownSocketId === null || this.isSpectator) return;
    const countryId = this.connectedPlayerMap.get(this.ownSocketId)?.countryId ?? null;
    // Calls setOwnCountry only on a real change; a missing record counts as no country.
    if (countryId !== this.ownCountryId) this.setOwnCountry(countryId);
  }

  /**
   * Only before the start; from then on the world learns who is human from actions, like everything else. A server in
   * this page has written it into the shared world already, and a list that arrives late must not undo that.
   */
  updateCountryHumanStatus(this: ClientGame): void {
    const sharesServersWorld = this.gameSession.isSingleplayer || this.hasLocalServer();
    if (sharesServersWorld || this.serverGameState !== 'select_country') return;
    // Players without a country add nothing, while a country id of 0 would still count.
    const heldIds = new Set([...this.connectedPlayerMap.values()].flatMap((player) => player.countryId ?? []));
    // Goes through former and present holders, so that a country given up is reset too. With 3 and
    // 5 held before and 5 and 8 now, 3 gets 0, and 5 and 8 get 1.
    for (const countryTakingActionId of new Set([...this._countryIdsWithPlayers, ...heldIds])) {
      const isHuman = Number(heldIds.has(countryTakingActionId));
      // As the server has done it in its own world, down to what a computer player had begun.
      const type = actionTypes.SET_COUNTRY_HUMAN;
      this.gameProcessor.processSetCountryHuman({ type, countryTakingActionId, isHuman });
    }
    this._countryIdsWithPlayers = heldIds;
  }
}

/** No server gives a longer name, but a host could. */
function withBoundedName(player: ConnectedPlayerData): ConnectedPlayerData {
  return { ...player, playerName: player.playerName.slice(0, MAX_NAME_LENGTH) };
}

/** A host who spectates before the start may still take a country. Other players' news must not undo a fresh choice. */
function followOwnRecord(game: ClientGame): void {
  const record = game.ownSocketId === null ? undefined : game.connectedPlayerMap.get(game.ownSocketId);
  const isSpectator = record?.countryId == null;
  // Having a country in the record ends spectating. Having none starts it only if the record
  // itself says spectator, so a player who has yet to pick is not turned into one.
  if (!record || isSpectator === game.isSpectator || (isSpectator && !record.isSpectator)) return;
  game.isSpectator = isSpectator;
  game.gameProcessor.spectatedCountryId = null;
  game.$store.commit('isSpectator', isSpectator);
}

function announceUpdate(game: ClientGame, player: ConnectedPlayerData, before: ConnectedPlayerData | undefined): void {
  const { $globalEvents, gameProcessor } = game;
  const strings = game.$store.state.localizedStrings;
  if (!before) {
    $globalEvents.$emit('chat-message', {
      text: fillText(strings.chatPlayerConnected, player.playerName),
      type: 'system',
    });
    // A newcomer gets only the connection line, even if the record already names a country.
    return;
  }
  // Falls back to the former country, so that giving one up can still name it. Going from 7 to
  // none reports 7 as deselected; going from 7 to 9 reports only that 9 was selected.
  const country = gameProcessor.COUNTRIES.get(player.countryId ?? before.countryId);
  if (!country || player.countryId === before.countryId) return;
  const hasSelected = player.countryId === country.id;
  const line = hasSelected ? strings.chatPlayerSelectedCountry : strings.chatPlayerDeselectedCountry;
  const badge = hasSelected ? { country: { flagData: { ...country.flagData } }, usernameColor: country.landColor } : {};
  const text = fillText(line, player.playerName, getLocalizedCountryName(country, strings));
  $globalEvents.$emit('chat-message', { text, type: 'system', ...badge });
}
