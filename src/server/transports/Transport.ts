import type { Country } from '@/simulation/countries/Country';
import type { Allowance } from '../Allowance';
import type { GameServer } from '../GameServer';
import type { OrderQueue } from '../game/OrderQueue';
import type { ClientCode, ClientMessages, ServerCode, ServerMessages, ServerTick } from '../protocol/messages';

/** One connected player. His transport makes the record; the server adds to it. */
export interface PlayerSocket {
  /** A player who lives through a host migration gets his old id back. */
  id: number;
  transport: HostTransport;
  relayPlayerId?: number;
  /** The account that the relay vouches for. */
  userId?: string | null;
  /** The account's own name, which counts for more than the one that the player gives himself. */
  userName?: string;
  /** He was in the game under the previous host. */
  isMigrated?: boolean;

  /** He has shaken hands and been sent the world. */
  isClientGameLoaded?: boolean;
  playerName?: string;
  country?: Country | null;
  isSpectator?: boolean;
  spectatingCountryId?: number | null;
  isKicked?: boolean;
  /** A guest's, from his first order on. What still waits in it leaves with him. */
  orders?: OrderQueue;
  /** A guest's: the bytes that his messages make the server send. */
  echo?: Allowance;

  // Times are ms on the clock of the server's environment.
  lastMessageDate?: number;
  lastPingSentAt?: number;
  pingRTT?: number;
  pongCount?: number;
  pingRttSum?: number;
  _lastChatTime?: number;
  _lastLagWarningTime?: number;
}

/** The server's end of some players' connections. */
export interface HostTransport {
  /** Messages to one socket arrive in order. One to a closed connection is dropped. */
  send<Code extends ServerCode>(socket: PlayerSocket, code: Code, payload: ServerMessages[Code]): void;
  /**
   * To all of its players at once, for a transport that can. Those who are not in the game yet hear it too, and so does
   * whoever it comes from: their pages pass over it.
   */
  broadcast?<Code extends ServerCode>(code: Code, payload: ServerMessages[Code]): void;
  /** `encodeOnce` is shared by all transports: a tick is encoded at most once, and only when somebody needs bytes. */
  broadcastTick(server: GameServer, tick: ServerTick, encodeOnce: () => Uint8Array): void;
  /** Reports the player's leaving to the server before it returns. The host's own socket is never closed. */
  disconnectSocket?(socket: PlayerSocket, code: number, reason: string): void;
  /** Runs once all that has been sent so far has left the host's line, or is lost. */
  afterSending?(run: (isLost: boolean) => void): void;
  /** Nothing comes through at present, whoever speaks. */
  readonly isDeaf?: boolean;
  destroy(): void;
}

/** A client's end of its connection. */
export abstract class ClientTransport {
  private readonly messageCallbacks = new Map<number, (payload: never) => void>();

  abstract send<Code extends ClientCode>(code: Code, payload: ClientMessages[Code]): void;

  abstract disconnect(): void;

  /** Nothing comes from the server at present. */
  get isDeaf(): boolean {
    return false;
  }

  /** One callback a code: a second replaces the first. */
  on<Code extends ServerCode>(code: Code, callback: (payload: ServerMessages[Code]) => void): void {
    this.messageCallbacks.set(code, callback);
  }

  receiveMessage(code: number, payload: unknown): void {
    this.messageCallbacks.get(code)?.(payload as never);
  }
}
