/*
 * Ties sockets to countries through two mirrored records, `socket.country` and
 * `countryIdToSocketMap`, which have to change together. A selection releases what the socket
 * held, links the new country, marks it as human and announces the player. Before the start, a
 * choice to play or to watch may also be the one that launches the game. Once the game runs, human
 * control changes through queued actions, while civil wars and destroyed countries move or cut the
 * link through the simulation's events.
 */
import type { Country } from '@/simulation/countries/Country';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import { messageCodes } from '../protocol/messages';
import type { PlayerSocket } from '../transports/Transport';
import type { ServerGame } from './ServerGame';

/** Who plays which country, and who watches. */
export class CountryChoice {
  /** Before the start, choosing one's own country again gives it back. */
  handleSelectCountry(this: ServerGame, socket: PlayerSocket, countryId: unknown): void {
    // `countryId` comes in unchecked, so its type is tested first. After the start a player who
    // holds a country cannot swap it, but one without a country may still take a free one.
    if (typeof countryId !== 'number' || (this.isGameStarted && socket.country)) return;
    // A country held by another socket matches neither branch, so the request is dropped without
    // an answer.
    const holder = this.countryIdToSocketMap.get(countryId);
    if (!holder) {
      this.setSocketCountry(socket, countryId);
    } else if (holder === socket) {
      this.removeSocketCountry(socket);
      this.broadcastConnectedPlayerUpdate(socket);
    }
  }

  handleSelectSpectate(this: ServerGame, socket: PlayerSocket): void {
    // In a running game a player whose country still exists cannot turn spectator.
    if (this.isGameStarted && this.gameProcessor.COUNTRIES.get(socket.country?.id)) return;
    this.removeSocketCountry(socket);
    socket.isSpectator = true;
    socket.spectatingCountryId = null;
    this.broadcastConnectedPlayerUpdate(socket);
    startOnceAllHaveChosen(this);
  }

  handleSpectateCountry(this: ServerGame, socket: PlayerSocket, countryId: unknown): void {
    if (socket.isSpectator) socket.spectatingCountryId = typeof countryId === 'number' ? countryId : null;
  }

  setSocketCountry(this: ServerGame, socket: PlayerSocket, countryId: number): void {
    const country = this.gameProcessor.COUNTRIES.get(countryId);
    // Looked up before anything is released, so an unknown id leaves the earlier choice untouched.
    if (!country) return;
    // Without this release the old country would stay in the map under this socket and remain
    // marked as human.
    this.removeSocketCountry(socket);
    socket.isSpectator = false;
    this.linkSocketCountry(socket, country);
    this.setCountryHuman(country, true);
    this.broadcastConnectedPlayerUpdate(socket);
    if (this.isGameStarted) this.gameServer.sendData(socket, messageCodes.GAME_STATE_UPDATE, this.gameState);
    else startOnceAllHaveChosen(this);
  }

  haveAllChosen(this: ServerGame): boolean {
    return [...this.SOCKETS].every((socket) => socket.country || socket.isSpectator);
  }

  linkSocketCountry(this: ServerGame, socket: PlayerSocket, country: Country): void {
    socket.country = country;
    this.countryIdToSocketMap.set(country.id, socket);
  }

  /**
   * Does not announce the change; callers that need the clients to know broadcast it themselves.
   * The country is unmarked and unmapped while `socket.country` still points to it, so clearing
   * that field has to come last.
   */
  removeSocketCountry(this: ServerGame, socket: PlayerSocket): void {
    if (!socket.country) return;
    this.setCountryHuman(socket.country, false);
    this.countryIdToSocketMap.delete(socket.country.id);
    socket.country = null;
    // They were given in its name.
    socket.orders?.dropWaiting();
  }

  /** In a running game the change travels in a tick, so that every participant makes it at the same moment. */
  setCountryHuman(this: ServerGame, country: Country, isHuman: boolean): void {
    const action: ActionOf<'SET_COUNTRY_HUMAN'> = {
      type: actionTypes.SET_COUNTRY_HUMAN,
      countryTakingActionId: country.id,
      isHuman: Number(isHuman),
    };
    if (this.isGameStarted) this.pendingCountryHumanActions.push(action);
    else this.gameProcessor.processSetCountryHuman(action);
  }

  /** A player follows the rebels he has sided with, and loses a country that falls. */
  followCountryFates(this: ServerGame): void {
    const { events } = this.gameProcessor;
    events.on('onCivilWarStarted', ({ originalCountry, rebelCountry, playerJoinsRebels }) => {
      const socket = this.countryIdToSocketMap.get(originalCountry.id);
      // Going through `setSocketCountry` also hands the original country back before the rebels'
      // one is linked.
      if (socket && playerJoinsRebels) this.setSocketCountry(socket, rebelCountry.id);
    });
    events.on('onDestroyCountry', (country) => {
      const socket = this.countryIdToSocketMap.get(country.id);
      if (!socket) return;
      this.removeSocketCountry(socket);
      // The id is taken from the event's country, since `socket.country` is already null here.
      this.gameServer.onPlayerLostCountry(socket, country.id);
      this.beatenPlayers.add(socket);
    });
  }
}

function startOnceAllHaveChosen(game: ServerGame): void {
  if (!game.isGameStarted && game.haveAllChosen()) game.startGame();
}
