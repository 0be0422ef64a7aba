/*
 * Holds a country for an account after its player leaves, and limits that account's own choice
 * meanwhile. A loss goes through reserveCountry, which starts two independent timers, and a later
 * welcome tries restorePlayerCountry. The methods work on the server's _countryReservations map
 * through their `this: GameServer` parameter, so the class has no state of its own. Expired timers
 * only null their field, and the entry stays until it is released or replaced.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Cancel } from './environment';
import type { GameServer } from './GameServer';
import { messageCodes } from './protocol/messages';
import type { PlayerSocket } from './transports/Transport';

/** Outlives its timers: a player who comes back late still gets his country if nobody has taken it. */
export interface CountryReservation {
  countryId: number;
  /** While this runs, nobody else may take the country. */
  hold: Cancel | null;
  /** While this runs, the player may take no other country. */
  reselectLock: Cancel | null;
}

/** Keeps the country of a player who drops out, in games that bind countries to accounts. */
export class CountryReservations {
  onPlayerLostCountry(this: GameServer, socket: PlayerSocket, countryId: number): void {
    const userId = this.getSocketUserId(socket);
    // Once the server is destroyed, a late disconnect must not start timers that nothing would
    // cancel any more.
    if (this._isDestroyed || userId === null || !this.game.isGameStarted) return;
    this.reserveCountry(userId, countryId);
    this.broadcastReservedCountries();
  }

  reserveCountry(this: GameServer, userId: string, countryId: number): void {
    // Cancels the timers of an older entry, which would otherwise fire later and broadcast for
    // nothing. Deleting it also moves the new entry to the end of the map, an order
    // getCountryHoldUserId relies on.
    this.releaseCountryReservation(userId);
    const reservation: CountryReservation = { countryId, hold: null, reselectLock: null };
    const startTimer = (timer: 'hold' | 'reselectLock', ms: number) => {
      reservation[timer] = this.environment.after(ms, () => {
        reservation[timer] = null;
        this.broadcastReservedCountries();
      });
    };
    // A country that no longer exists gets no hold, but the reselect lock still runs.
    if (this.game.gameProcessor.COUNTRIES.get(countryId)) startTimer('hold', gameConfig.countryHoldMs);
    startTimer('reselectLock', gameConfig.countryReselectLockMs);
    this._countryReservations.set(userId, reservation);
  }

  /**
   * Tells no client: callers have to broadcast afterwards if the change should be seen.
   */
  releaseCountryReservation(this: GameServer, userId: string): void {
    const reservation = this._countryReservations.get(userId);
    reservation?.hold?.();
    reservation?.reselectLock?.();
    this._countryReservations.delete(userId);
  }

  getCountryHoldUserId(this: GameServer, countryId: unknown): string | null {
    // Expired holds do not count. If several accounts have a running hold on one country, the
    // latest reservation wins.
    const holder = [...this._countryReservations].findLast(([, held]) => held.countryId === countryId && held.hold);
    return holder?.[0] ?? null;
  }

  isCountryReserved(this: GameServer, countryId: number): boolean {
    return this.getCountryHoldUserId(countryId) !== null;
  }

  getReselectLockCountryId(this: GameServer, socket: PlayerSocket): number | null {
    const reservation = reservationOf(this, socket);
    return reservation?.reselectLock ? reservation.countryId : null;
  }

  maySelectCountry(this: GameServer, socket: PlayerSocket, countryId: unknown): boolean {
    const lockedTo = this.getReselectLockCountryId(socket);
    // With a running lock on country 7, a request for 7 passes and one for 9 is refused, even if 9
    // is free.
    return !isHeldForAnother(this, socket, countryId) && (lockedTo === null || lockedTo === countryId);
  }

  restorePlayerCountry(this: GameServer, socket: PlayerSocket): void {
    const userId = this.getSocketUserId(socket);
    const countryId = reservationOf(this, socket)?.countryId;
    if (userId === null || countryId === undefined || !socket.isClientGameLoaded || socket.country) return;
    if (!this.game.gameProcessor.COUNTRIES.get(countryId) || this.game.countryIdToSocketMap.has(countryId)) return;
    // If A's hold ran out and B then took the country and left, B's running hold keeps A from
    // getting it back.
    if (isHeldForAnother(this, socket, countryId)) return;
    this.releaseCountryReservation(userId);
    this.game.setSocketCountry(socket, countryId);
  }

  broadcastReservedCountries(this: GameServer): void {
    const reservations = [...this._countryReservations.values()];
    for (const reservation of reservations) {
      if (this.game.gameProcessor.COUNTRIES.get(reservation.countryId)) continue;
      reservation.hold?.();
      // The cancelled timer will not clear this field itself, and the filter below reads it.
      reservation.hold = null;
    }
    const reservedCountryIds = reservations.filter(({ hold }) => hold).map(({ countryId }) => countryId);
    // The lock differs by player, so each socket gets its own message.
    for (const socket of this.game.loadedSockets()) {
      const reselectCountryId = this.getReselectLockCountryId(socket);
      this.sendData(socket, messageCodes.RESERVED_COUNTRIES, { reservedCountryIds, reselectCountryId });
    }
  }
}

function reservationOf(server: GameServer, socket: PlayerSocket): CountryReservation | undefined {
  const userId = server.getSocketUserId(socket);
  return userId === null ? undefined : server._countryReservations.get(userId);
}

function isHeldForAnother(server: GameServer, socket: PlayerSocket, countryId: unknown): boolean {
  const holder = server.getCountryHoldUserId(countryId);
  // A player without a user id is never the holder, so a held country is closed to him.
  return holder !== null && holder !== server.getSocketUserId(socket);
}
