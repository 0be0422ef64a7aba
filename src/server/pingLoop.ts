import type { GameServer } from './GameServer';
import { closures } from './protocol/closeCodes';
import { keepAliveConfig, messageCodes } from './protocol/messages';
import type { PlayerSocket } from './transports/Transport';

const PING_INTERVAL_MS = 2000;
const PONGS_PER_AVERAGE = 5;
/** On a slow line the world, behind which the first ping has to wait, is on its way for minutes. */
const FIRST_PONG_PATIENCE_MS = 5 * keepAliveConfig.KEEP_ALIVE_TIMEOUT;

/** Measures the players' round trips and closes connections that have gone silent. */
export class PingLoop {
  startPingLoop(this: GameServer): void {
    let lastPassAt = this.environment.now();
    this._cancelPingLoop ??= this.environment.every(PING_INTERVAL_MS, () => {
      const now = this.environment.now();
      const stalledMs = Math.max(0, now - lastPassAt - PING_INTERVAL_MS);
      lastPassAt = now;
      // Who waits for his turn to join has nothing to say, and a hidden host has no ticks that would let him in.
      for (const socket of this._joinQueue.sockets.keys()) socket.lastMessageDate = now;
      this.welcomeNextGuest();
      for (const socket of this.SOCKETS) {
        if (socket.id !== this.hostSocketId) pingOrClose(this, socket, now, stalledMs);
      }
    });
  }

  stopPingLoop(this: GameServer): void {
    this._cancelPingLoop?.();
    this._cancelPingLoop = null;
  }

  onPong(this: GameServer, socket: PlayerSocket): void {
    const now = this.environment.now();
    socket.pongCount = (socket.pongCount ?? 0) + 1;
    socket.pingRttSum = (socket.pingRttSum ?? 0) + now - (socket.lastPingSentAt ?? now);
    if (socket.pongCount < PONGS_PER_AVERAGE) return;
    socket.pingRTT = Math.round(socket.pingRttSum / socket.pongCount);
    socket.pongCount = 0;
    socket.pingRttSum = 0;
  }
}

function pingOrClose(server: GameServer, socket: PlayerSocket, now: number, stalledMs: number): void {
  // While the host's page stood still nobody was asked, so that time is not the player's silence.
  socket.lastMessageDate = Math.min(now, (socket.lastMessageDate ?? now) + stalledMs);
  if (socket.transport.isDeaf) socket.lastMessageDate = now;
  const isReadingWorld = socket.isClientGameLoaded && socket.pongCount === undefined;
  const patienceMs = isReadingWorld ? FIRST_PONG_PATIENCE_MS : keepAliveConfig.KEEP_ALIVE_TIMEOUT;
  if (now - socket.lastMessageDate > patienceMs) {
    server.closeSocket(socket, closures.timedOut);
  } else if (socket.isClientGameLoaded) {
    server.sendData(socket, messageCodes.PING, socket.pingRTT ?? 0);
    socket.lastPingSentAt = now;
  }
}
