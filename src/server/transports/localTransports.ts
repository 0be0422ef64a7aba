// The connection between a client and a server in the same page. Nothing is encoded, and everything but a tick is
// delivered in a later task, so that neither side is entered from inside its own call.
import type { GameServer } from '../GameServer';
import type { ClientCode, ServerCode, ServerTick } from '../protocol/messages';
import { socketIds } from './socketIds';
import { ClientTransport, type HostTransport, type PlayerSocket } from './Transport';

export class LocalHostTransport implements HostTransport {
  readonly clientTransport: LocalClientTransport = new LocalClientTransport(this);
  private readonly hostSocket: PlayerSocket;

  constructor(
    readonly gameServer: GameServer,
    private readonly clientGame: { onServerTick(tick: ServerTick): void },
    socketId = socketIds.getNewId(),
  ) {
    this.hostSocket = { id: socketId, transport: this };
    gameServer.addSocket(this.hostSocket);
  }

  send(_socket: PlayerSocket, code: ServerCode, payload: unknown): void {
    this.gameServer.environment.after(0, () => this.clientTransport.receiveMessage(code, payload));
  }

  broadcastTick(_server: GameServer, tick: ServerTick): void {
    this.clientGame.onServerTick(tick);
  }

  onHostMessage(code: ClientCode, payload: unknown): void {
    this.gameServer.onPlayerMessage(this.hostSocket, code, payload);
  }

  destroy(): void {}
}

class LocalClientTransport extends ClientTransport {
  constructor(private readonly host: LocalHostTransport) {
    super();
  }

  send(code: ClientCode, payload: unknown): void {
    this.host.gameServer.environment.after(0, () => this.host.onHostMessage(code, payload));
  }

  disconnect(): void {}
}
