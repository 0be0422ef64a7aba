import { Packr } from 'msgpackr';
import { ByteReader } from './bytes';

const MAX_DEPTH = 64;
/** Of all its records together. Building them takes far longer than sending them. */
const SHORT_MESSAGE_FIELDS = 64;
/** The longest order has a list of 4096. */
const SHORT_MESSAGE_VALUES = 5000;

/** What may still come. */
interface Allotment {
  fields: number;
  values: number;
}

const isUsedUp = ({ fields, values }: Allotment) => fields < 0 || values < 0;

const packr = new Packr({
  useRecords: false,
  variableMapSize: true,
  encodeUndefinedAsNil: true,
  int64AsType: 'number',
});

function readCount(reader: ByteReader, size: 1 | 2 | 4): number {
  const offset = reader.take(size);
  if (size === 1) return reader.view.getUint8(offset);
  return size === 2 ? reader.view.getUint16(offset) : reader.view.getUint32(offset);
}

/**
 * Passes over one value without building it, or as much of it as is allotted. Lists, maps and plain values only: no
 * extension types.
 */
function skipValue(reader: ByteReader, depth: number, left: Allotment): unknown {
  if (depth > MAX_DEPTH) throw new Error('The data is nested too deep');
  left.values--;
  const skipValues = (count: number) => {
    for (let i = 0; i < count && !isUsedUp(left); i++) skipValue(reader, depth + 1, left);
  };
  const skipFields = (count: number) => {
    left.fields -= count;
    skipValues(2 * count);
  };
  const lead = readCount(reader, 1);

  // Small numbers, maps, lists and texts, whose value or size is in the lead byte
  if (lead < 0x80 || lead >= 0xe0) return;
  if (lead < 0x90) return skipFields(lead - 0x80);
  if (lead < 0xa0) return skipValues(lead - 0x90);
  if (lead < 0xc0) return reader.take(lead - 0xa0);

  // Bytes, texts, lists and maps, whose size follows
  if (lead === 0xc4 || lead === 0xd9) return reader.take(readCount(reader, 1));
  if (lead === 0xc5 || lead === 0xda) return reader.take(readCount(reader, 2));
  if (lead === 0xc6 || lead === 0xdb) return reader.take(readCount(reader, 4));
  if (lead === 0xdc || lead === 0xdd) return skipValues(readCount(reader, lead === 0xdc ? 2 : 4));
  if (lead === 0xde || lead === 0xdf) return skipFields(readCount(reader, lead === 0xde ? 2 : 4));

  // Nil and the booleans, floats, whole numbers
  if (lead === 0xc0 || lead === 0xc2 || lead === 0xc3) return;
  if (lead === 0xca || lead === 0xcb) return reader.take(lead === 0xca ? 4 : 8);
  if (lead >= 0xcc && lead <= 0xd3) return reader.take(1 << (lead & 3));
  throw new Error(`Unexpected type byte ${lead}`);
}

export const msgpackCodec = {
  /** A copy: the packer writes its next value into the same buffer. */
  encode: (value: unknown): Uint8Array<ArrayBuffer> => new Uint8Array(packr.pack(value)),

  /** For bytes from strangers: throws when they are cut, nested too deep or claim more than they hold. */
  decode(bytes: Uint8Array): unknown {
    skipValue(new ByteReader(bytes), 0, { fields: Infinity, values: Infinity });
    return packr.unpack(bytes);
  },

  /** The same, but undefined for more than anybody has to say who does not send the world. */
  decodeShort(bytes: Uint8Array): unknown {
    const left = { fields: SHORT_MESSAGE_FIELDS, values: SHORT_MESSAGE_VALUES };
    skipValue(new ByteReader(bytes), 0, left);
    return isUsedUp(left) ? undefined : packr.unpack(bytes);
  },
};
