/** A saved game's bytes: MessagePack, which keeps the infinities that JSON loses, inside gzip, whose checksum shows damage. */
import { Packr } from 'msgpackr';

export interface SaveCodec {
  /** Has read all of the state by the time it returns its promise. */
  compress(state: object): Promise<Uint8Array>;
  decompress(bytes: Uint8Array): Promise<unknown>;
}

const packr = new Packr({
  moreTypes: true,
  // Left to itself the packer would drop a function without a word.
  writeFunction() {
    throw new DOMException('A function cannot be saved.', 'DataCloneError');
  },
});

async function pipe(bytes: Uint8Array, transform: CompressionStream | DecompressionStream): Promise<Uint8Array> {
  const output = new Blob([new Uint8Array(bytes)]).stream().pipeThrough(transform);
  return new Uint8Array(await new Response(output).arrayBuffer());
}

/** The first half of `compress`. The bytes have a buffer of their own, which may be handed to a worker. */
export function packState(state: object): Uint8Array {
  return new Uint8Array(packr.pack(state));
}

export function gzip(bytes: Uint8Array): Promise<Uint8Array> {
  return pipe(bytes, new CompressionStream('gzip'));
}

export const saveFormat: SaveCodec = {
  compress: async (state) => gzip(packState(state)),
  async decompress(bytes) {
    try {
      return packr.unpack(await pipe(bytes, new DecompressionStream('gzip')));
    } catch (cause) {
      throw new Error('The saved data is damaged or incomplete.', { cause });
    }
  },
};
