// How a code and its payload travel over a socket.
import { Unzlib, zlibSync } from 'fflate';
import { type ClientCode, messageCodes, type ServerCode } from './messages';
import { msgpackCodec } from './msgpackCodec';
import { schemaMessage } from './networkSchemas';

/** A late world of the built-in scenarios takes a small part of this. */
const MAX_INFLATED_BYTES = 128 * 2 ** 20;
/** A chunk can grow a thousandfold, and the size is checked between chunks. */
const INFLATE_CHUNK_BYTES = 16 * 2 ** 10;

export interface Message {
  code: number;
  payload: unknown;
}

export const encodeClientMessage = (code: ClientCode, payload: unknown) => msgpackCodec.encode([code, payload ?? null]);

/** Throws on bad data; null for data that is no message, or too much to be one. */
export function decodeClientMessage(bytes: Uint8Array): Message | null {
  const value = msgpackCodec.decodeShort(bytes);
  if (!Array.isArray(value) || typeof value[0] !== 'number' || !value[0]) return null;
  return { code: value[0], payload: value[1] ?? null };
}

/** A tick's payload is its encoded bytes. The join reply is compressed on the spot, so that nothing overtakes it. */
export function encodeServerMessage(messageCode: ServerCode, payload: unknown) {
  const body = messageCode === messageCodes.SERVER_TICK ? payload : msgpackCodec.encode(payload);
  const isCompressed = messageCode === messageCodes.JOIN_GAME && body instanceof Uint8Array;
  return schemaMessage.encode({ messageCode, message: isCompressed ? zlibSync(body, { level: 3 }) : body });
}

/** The relay passes messages on unread; this is all that it has to know of one. */
export const isJoinReply = (serverMessage: Uint8Array) => serverMessage.at(-1) === messageCodes.JOIN_GAME;

/** Throws on bad data. */
export function decodeServerMessage(bytes: Uint8Array): Message {
  const { messageCode: code, message } = schemaMessage.decode(bytes);
  if (code === messageCodes.SERVER_TICK) return { code, payload: message };
  return { code, payload: msgpackCodec.decode(code === messageCodes.JOIN_GAME ? inflate(message) : message) };
}

export function inflate(compressed: Uint8Array, maxBytes = MAX_INFLATED_BYTES): Uint8Array {
  const chunks: Uint8Array[] = [];
  let size = 0;
  const stream = new Unzlib((chunk) => {
    size += chunk.length;
    if (size > maxBytes) throw new Error('The data is too large');
    chunks.push(chunk);
  });
  for (let start = 0; start < compressed.length; start += INFLATE_CHUNK_BYTES) {
    const end = start + INFLATE_CHUNK_BYTES;
    stream.push(compressed.subarray(start, end), end >= compressed.length);
  }
  const whole = new Uint8Array(size);
  let offset = 0;
  for (const chunk of chunks) {
    whole.set(chunk, offset);
    offset += chunk.length;
  }
  return whole;
}
