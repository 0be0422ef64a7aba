/*
 * Opens one WebSocket, passes its frames to the shared message handling, and sends encoded
 * messages back over it. Closings are logged here before the caller hears of them.
 */
import { DisconnectCode, isOwnCloseCode } from '../protocol/closeCodes';
import { encodeClientMessage } from '../protocol/envelopes';
import type { ClientCode } from '../protocol/messages';
import { listenForFrames, openSocket, SocketClientTransport, sendIfOpen } from './sockets';

/** The connection to an official server. Once closed, it stays closed. */
export class DirectClientTransport extends SocketClientTransport {
  connect(address: string, onOpen: () => void, onClose: (event: CloseEvent) => void): WebSocket {
    const socket = openSocket(address);
    this.socket = socket;
    listenForFrames(socket, (frame) => this.receiveServerMessage(frame));
    socket.addEventListener('open', onOpen);
    socket.addEventListener('close', (event) => {
      logClose(event, address);
      onClose(event);
    });
    return socket;
  }

  send(code: ClientCode, payload: unknown): void {
    sendIfOpen(this.socket, encodeClientMessage(code, payload));
  }
}

function logClose({ code, reason, wasClean }: CloseEvent, address: string): void {
  console.warn(`Game connection close reason: ${reason} ${code}`);
  // A clean closing, or one with a code of the game's own, ends with the warning above. Anything
  // else is also reported as an error, with a hint about ports if the connection was lost without
  // a reason.
  if (wasClean || isOwnCloseCode(code)) return;
  if (code === DisconnectCode.LOST && !reason) console.warn('Are your ports blocked?');
  reportError(new Error(`WebSocket closed: code=${code} reason=${reason || 'none'} address=${address}`));
}
