// Records as bare bytes: no tags, big-endian, fields in the order of their names. Both ends hold the schema.
import { isRecord } from '@/simulation/foundations/values';
import { ByteReader, ByteWriter } from './bytes';

interface Codec {
  /** Throws when the value does not fit. */
  write(writer: ByteWriter, value: unknown): void;
  read(reader: ByteReader): unknown;
}

function refuse(value: unknown, type: string): never {
  throw new TypeError(`Expected ${type}, got ${typeof value === 'number' ? value : typeof value}`);
}

function integerIn(low: number, high: number) {
  return (value: unknown): number =>
    typeof value === 'number' && Number.isInteger(value) && value >= low && value <= high
      ? value
      : refuse(value, `a whole number from ${low} to ${high}`);
}

function floatUpTo(limit: number) {
  return (value: unknown): number =>
    typeof value === 'number' && Math.abs(value) <= limit ? value : refuse(value, 'a finite number');
}

type ViewType = 'Uint8' | 'Int8' | 'Uint16' | 'Int16' | 'Uint32' | 'Int32' | 'Float32' | 'Float64';

const fixed = (type: ViewType, size: number, check: (value: unknown) => number): Codec => ({
  write: (writer, value) => writer.put(size, (view, offset) => view[`set${type}`](offset, check(value))),
  read: (reader) => reader.view[`get${type}`](reader.take(size)),
});

const uint8 = fixed('Uint8', 1, integerIn(0, 0xff));
const boolean: Codec = {
  write: (writer, value) =>
    uint8.write(writer, typeof value === 'boolean' ? Number(value) : refuse(value, 'a boolean')),
  read: (reader) => uint8.read(reader) !== 0,
};
const textEncoder = new TextEncoder();
// A byte order mark is kept: a text must read the same however often it has been encoded.
const textDecoder = new TextDecoder('utf-8', { ignoreBOM: true });

const primitives = new Map<string, Codec>(
  Object.entries<Codec>({
    uint8,
    int8: fixed('Int8', 1, integerIn(-0x80, 0x7f)),
    uint16: fixed('Uint16', 2, integerIn(0, 0xffff)),
    int16: fixed('Int16', 2, integerIn(-0x8000, 0x7fff)),
    uint32: fixed('Uint32', 4, integerIn(0, 2 ** 32 - 1)),
    int32: fixed('Int32', 4, integerIn(-(2 ** 31), 2 ** 31 - 1)),
    float32: fixed('Float32', 4, floatUpTo(3.4028234663852886e38)),
    float64: fixed('Float64', 8, floatUpTo(Number.MAX_VALUE)),
    boolean,
    bool: boolean,
    varuint: {
      write: (writer, value) => writer.varuint(integerIn(0, 2 ** 31 - 1)(value)),
      read: (reader) => reader.varuint(),
    },
    varint: {
      write(writer, value) {
        const signed = integerIn(-(2 ** 30), 2 ** 30 - 1)(value);
        writer.varuint((signed << 1) ^ (signed >> 31));
      },
      read(reader) {
        const zigzag = reader.varuint();
        return (zigzag >>> 1) ^ -(zigzag & 1);
      },
    },
    string: {
      write: (writer, value) =>
        writer.countedBytes(textEncoder.encode(typeof value === 'string' ? value : refuse(value, 'a text'))),
      read: (reader) => textDecoder.decode(reader.countedBytes()),
    },
    buffer: {
      write: (writer, value) => writer.countedBytes(value instanceof Uint8Array ? value : refuse(value, 'bytes')),
      read: (reader) => reader.countedBytes(),
    },
  }),
);

/** The last element type stands for all further elements. */
function listCodec(types: readonly unknown[]): Codec {
  if (types.length === 0) throw new TypeError('A list needs an element type');
  const codecs = types.map(codecOf);
  const codecAt = (index: number) => codecs[Math.min(index, codecs.length - 1)]!;
  return {
    write(writer, value) {
      if (!Array.isArray(value)) refuse(value, 'a list');
      writer.varuint(value.length);
      for (const [index, element] of value.entries()) codecAt(index).write(writer, element);
    },
    read(reader) {
      const length = reader.varuint();
      if (length > reader.remaining) throw new Error('The data ends too early');
      return Array.from({ length }, (_, index) => codecAt(index).read(reader));
    },
  };
}

/** `__type` leads whatever its neighbours are called, since a reader picks the schema by the first byte. */
function byWireOrder([a]: [string, unknown], [b]: [string, unknown]): number {
  if (a === '__type' || b === '__type') return a === '__type' ? -1 : 1;
  return a < b ? -1 : 1;
}

function recordCodec(fields: Record<string, unknown>): Codec {
  const codecs = Object.entries(fields)
    .sort(byWireOrder)
    .map(([name, type]) => [name, codecOf(type)] as const);
  return {
    write(writer, value) {
      if (!isRecord(value)) refuse(value, 'a record');
      for (const [name, codec] of codecs) codec.write(writer, value[name]);
    },
    read: (reader) => Object.fromEntries(codecs.map(([name, codec]) => [name, codec.read(reader)])),
  };
}

/** A type is a primitive's name, a list of types or a record of them. A mod's schema may hold anything. */
function codecOf(type: unknown): Codec {
  if (Array.isArray(type)) return listCodec(type);
  if (isRecord(type)) return recordCodec(type);
  const codec = typeof type === 'string' && primitives.get(type.trim().toLowerCase());
  if (!codec) throw new TypeError(`Unknown field type "${String(type)}"`);
  return codec;
}

export interface Schema<Value> {
  /** Throws when a field is missing, of the wrong kind or out of range. Other fields are left out. */
  encode(record: object): Uint8Array<ArrayBuffer>;
  /** Throws when the bytes end too early. */
  decode(bytes: Uint8Array): Value;
}

/** `Value` is the record that the fields describe. */
export function buildSchema<Value>(fields: Record<string, unknown>): Schema<Value> {
  const codec = recordCodec(fields);
  return {
    encode(record) {
      const writer = new ByteWriter();
      codec.write(writer, record);
      return writer.finish();
    },
    decode: (bytes) => codec.read(new ByteReader(bytes)) as Value,
  };
}
