/*
 * Pins down the wire protocol from both ends: exact bytes for ticks and schema records, round
 * trips through encoding and decoding, and the refusal of orders and frames that break the rules.
 * The order tests run through normalizeAction, which encodes and decodes again, so they also
 * exercise the schemas built from actionTable. The frame tests separate two outcomes: malformed
 * bytes throw, whereas well-formed data that is too big comes back as null or as a control message
 * of type ERROR. The cases share only the constant move, which is spread into new objects and not
 * changed.
 */
import { zlibSync } from 'fflate';
import { describe, expect, it } from 'vitest';
import { actionTable, actionTypes, type WireType } from '@/simulation/orders/actions';
import { decodeClientMessage, decodeServerMessage, encodeServerMessage, inflate } from './envelopes';
import { messageCodes } from './messages';
import { msgpackCodec } from './msgpackCodec';
import { decodeTick, encodeSharedTickData, normalizeAction } from './networkSchemas';
import { decodeControl, relayMessageTypes } from './relayFrames';
import { buildSchema } from './schemaCodec';

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');
const move = {
  type: actionTypes.UNIT_MOVE,
  countryTakingActionId: 12,
  unitsIdList: [300, 301],
  targetProvinceId: 258,
  moveFlags: 1,
};

describe('ticks', () => {
  it('have the fixed bytes', () => {
    // Fields travel in the order of their names and big-endian, so the unit ids 300 and 301 appear
    // as 012c and 012d behind their count, and the tick counter 500 as 000001f4. A changed byte
    // here means that older peers can no longer read a tick.
    const tick = encodeSharedTickData({ actionsThisTick: [move], gameHash: 7, gameTickCounter: 500 });
    expect(hex(encodeServerMessage(messageCodes.SERVER_TICK, tick))).toBe(
      '17010d01000c010000010202012c012d00000007000001f432',
    );
  });

  it('carry every type of action there and back, even before the first tick', () => {
    // The int8 sample is -1 because its single byte would come back as 255 if it were read as
    // unsigned.
    const highest: Record<string, unknown> = {
      uint8: 255,
      int8: -1,
      uint16: 65535,
      uint32: 2 ** 32 - 1,
      string: 'flag_half',
    };
    // A list gets a second element so that the count is tested too. A wire type without a sample
    // gives undefined, which the codec refuses; the order then drops out of the tick and the
    // comparison fails.
    const sample = (type: WireType): unknown => (Array.isArray(type) ? [sample(type[0]), 0] : highest[String(type)]);
    const orders = Object.values(actionTable).map(([type, fields]) => ({
      type,
      ...Object.fromEntries(Object.entries(fields).map(([name, type]) => [name, sample(type)])),
    }));
    const tick = {
      actionsThisTick: orders.flatMap((order) => normalizeAction(order) ?? []),
      gameHash: 2 ** 32 - 1,
      gameTickCounter: -1,
    };
    // Compared with the raw orders, not the normalized ones, so an order that normalizeAction
    // refused shows up as missing. The counter -1 travels as 4294967295 and returns through "| 0",
    // while the hash stays unsigned.
    expect(decodeTick(encodeSharedTickData(tick))).toEqual({ ...tick, actionsThisTick: orders });
  });
});

it('gives every order an id of its own', () => {
  const ids = Object.values(actionTypes);
  // The schema map is keyed by these ids: with a duplicate, the later schema would replace the
  // earlier one.
  expect(ids).toEqual([...new Set(ids)]);
});

it('writes the field types of mods in the order of their names', () => {
  const schema = buildSchema({ z: 'varint', B: ' Bool ', a: { n: 'varuint' }, m: ['string', 'int16'] });
  // Capitals sort before small letters, so B leads, then a, m and z. The last list type repeats,
  // which makes both -1 and 1 an int16, and the varint -2 is folded to 3.
  const record = { z: -2, B: true, a: { n: 300 }, m: ['\uFEFF', -1, 1] };
  expect(hex(schema.encode(record))).toBe('01ac020303efbbbfffff000103');
  expect(schema.decode(schema.encode(record))).toEqual(record);
});

describe('an order', () => {
  it('is cut down to the fields of its type', () => {
    const loan = { type: actionTypes.TAKE_LOAN, countryTakingActionId: 12 };
    expect(normalizeAction({ ...loan, loanAmount: 1e9 })).toEqual(loan);
  });

  it.each([
    ['an unknown type', { type: 6 }],
    ['an id beyond 16 bits', { unitsIdList: [65536] }],
    ['a fraction', { targetProvinceId: 1.5 }],
    ['a missing field', { unitsIdList: undefined }],
    ['too long a list', { unitsIdList: Array(4097).fill(1) }],
    ['too long a text', { note: 'x'.repeat(51) }],
    ['a path for a flag', { flagIconName: '../x' }],
  ])('is refused for %s', (_, change) => expect(normalizeAction({ ...move, ...change })).toBeNull());
});

describe('hostile frames', () => {
  it.each([
    ['empty', []],
    ['cut', [0x92, 2]],
    ['nested too deep', [...Array(100).fill(0x91), 0]],
    ['a list of four billion', [0xdd, 255, 255, 255, 255]],
    ['an extension type', [0x92, 2, 0xd4, 0x72, 0x40]],
  ])('are bad data when %s', (_, bytes) => {
    expect(() => decodeClientMessage(Uint8Array.from(bytes))).toThrow();
    // A server frame is a counted body followed by its code. The length fits in one byte because
    // it stays below 128; the longest case has 101.
    expect(() => decodeServerMessage(Uint8Array.from([bytes.length, ...bytes, messageCodes.CHAT_MESSAGE]))).toThrow();
  });

  it.each([
    ['a long record', Object.fromEntries(Array.from({ length: 65 }, (_, i) => [i, 0]))],
    ['many short ones', Array(65).fill({ a: 0 })],
    ['too long a list', Array(5000).fill(0)],
  ])('are no messages with %s, which would take long to build', (_, unitsIdList) => {
    const frameWith = (payload: unknown) => msgpackCodec.encode([messageCodes.GAME_ACTION_ORDER, payload]);
    expect(decodeClientMessage(frameWith({ unitsIdList }))).toBeNull();
    expect(decodeControl(msgpackCodec.encode({ type: relayMessageTypes.KICK_PLAYER, unitsIdList })).type).toBe(
      relayMessageTypes.ERROR,
    );
    // The longest list that an order may have must still get through.
    expect(decodeClientMessage(frameWith({ unitsIdList: Array(4096).fill(0) }))).not.toBeNull();
  });

  it('cannot inflate without limit', () => {
    expect(() => inflate(zlibSync(new Uint8Array(5000)), 4999)).toThrow('too large');
  });

  it('reach no prototype', () => {
    // Written out byte by byte, since "__proto__" in an object literal would set the prototype
    // instead of making a key.
    const bytes = [0x92, 2, 0x81, 0xa9, ...Buffer.from('__proto__'), 0x81, 0xa4, ...Buffer.from('type'), 46];
    expect(Object.getPrototypeOf(decodeClientMessage(Uint8Array.from(bytes))?.payload)).toBe(Object.prototype);
  });
});
