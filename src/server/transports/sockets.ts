// What the transports over a WebSocket have in common.
import { closures } from '../protocol/closeCodes';
import { decodeServerMessage, type Message } from '../protocol/envelopes';
import { ClientTransport } from './Transport';

export function openSocket(address: string): WebSocket {
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  return socket;
}

/** Texts and empty messages are no frames. */
export function listenForFrames(socket: WebSocket, onFrame: (frame: Uint8Array) => void): void {
  socket.addEventListener('message', ({ data }) => {
    if (data instanceof ArrayBuffer && data.byteLength > 0) onFrame(new Uint8Array(data));
  });
}

export function isOpen(socket: WebSocket | null): socket is WebSocket {
  return socket?.readyState === WebSocket.OPEN;
}

export function sendIfOpen(socket: WebSocket | null, frame: Uint8Array<ArrayBuffer>): void {
  if (isOpen(socket)) socket.send(frame);
}

export abstract class SocketClientTransport extends ClientTransport {
  protected socket: WebSocket | null = null;

  disconnect(): void {
    this.socket?.close();
  }

  /** A message that cannot be read ends the connection: the world would not survive the gap. */
  protected receiveServerMessage(bytes: Uint8Array): void {
    let message: Message;
    try {
      message = decodeServerMessage(bytes);
    } catch (error) {
      console.warn('Bad data from the game server:', error);
      this.socket?.close(closures.badData.code, closures.badData.reason);
      return;
    }
    this.receiveMessage(message.code, message.payload);
  }
}
