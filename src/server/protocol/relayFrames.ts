// What the relay and its peers say to each other. A frame is either game data, which the relay only readdresses,
// or a control message: one MessagePack map, whose first byte is never that of game data.
import { isRecord } from '@/simulation/foundations/values';
import { msgpackCodec } from './msgpackCodec';

export const relayMessageTypes = {
  BROADCAST_TO_ALL_PLAYERS_ID: 0,
  REGISTER_HOST: 1,
  REGISTER_PLAYER: 2,
  RELAY_GAME_MESSAGE: 3,
  PLAYER_CONNECTED: 4,
  PLAYER_DISCONNECTED: 5,
  HOST_DISCONNECTED: 6,
  ERROR: 7,
  HOST_PING: 8,
  KICK_PLAYER: 9,
  HOST_MIGRATED: 10,
  PAGE_VISIBILITY: 11,
} as const;

/** The lead byte and a player's id of 16 bits. Only a frame on its way from the relay to a player has no id. */
export const ADDRESSED_HEADER_BYTES = 3;

export type ControlMessage = { type: number } & Record<string, unknown>;

export const isGameFrame = (frame: Uint8Array) => frame[0] === relayMessageTypes.RELAY_GAME_MESSAGE;

export const readPlayerId = (frame: Uint8Array) => ((frame[1] ?? 0) << 8) | (frame[2] ?? 0);

export function addressedFrame(playerId: number, body: Uint8Array): Uint8Array<ArrayBuffer> {
  const frame = new Uint8Array(ADDRESSED_HEADER_BYTES + body.length);
  frame.set([relayMessageTypes.RELAY_GAME_MESSAGE, playerId >> 8, playerId & 0xff]);
  frame.set(body, ADDRESSED_HEADER_BYTES);
  return frame;
}

export const encodeControl = (message: ControlMessage) => msgpackCodec.encode(message);

/** Throws on bad data. One that is too long becomes one that nobody acts on. */
export function decodeControl(frame: Uint8Array): ControlMessage {
  const message = msgpackCodec.decodeShort(frame);
  if (message === undefined) return { type: relayMessageTypes.ERROR };
  if (!isRecord(message) || typeof message.type !== 'number') throw new Error('The frame is no control message');
  return { ...message, type: message.type };
}
