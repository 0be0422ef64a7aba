import { Packr } from 'msgpackr';
import { ByteReader } from './bytes';

const MAX_DEPTH = 64;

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

/** Passes over one value without building it. Lists, maps and plain values only: no extension types. */
function skipValue(reader: ByteReader, depth: number): unknown {
  if (depth > MAX_DEPTH) throw new Error('The data is nested too deep');
  const skipValues = (count: number) => {
    for (let i = 0; i < count; i++) skipValue(reader, depth + 1);
  };
  const lead = readCount(reader, 1);

  // Small numbers, maps, lists and texts, whose value or size is in the lead byte
  if (lead < 0x80 || lead >= 0xe0) return;
  if (lead < 0x90) return skipValues(2 * (lead - 0x80));
  if (lead < 0xa0) return skipValues(lead - 0x90);
  if (lead < 0xc0) return reader.take(lead - 0xa0);

  // Bytes, texts, lists and maps, whose size follows
  if (lead === 0xc4 || lead === 0xd9) return reader.take(readCount(reader, 1));
  if (lead === 0xc5 || lead === 0xda) return reader.take(readCount(reader, 2));
  if (lead === 0xc6 || lead === 0xdb) return reader.take(readCount(reader, 4));
  if (lead === 0xdc || lead === 0xdd) return skipValues(readCount(reader, lead === 0xdc ? 2 : 4));
  if (lead === 0xde || lead === 0xdf) return skipValues(2 * readCount(reader, lead === 0xde ? 2 : 4));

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
    skipValue(new ByteReader(bytes), 0);
    return packr.unpack(bytes);
  },
};
