/** A saved game's bytes: MessagePack, which keeps the infinities that JSON loses, inside gzip, whose checksum shows damage. */
import { Packr } from 'msgpackr';

export interface SaveCodec {
  compress(state: object): Promise<Uint8Array>;
  decompress(bytes: Uint8Array): Promise<unknown>;
}

const packr = new Packr({ moreTypes: true });

async function pipe(bytes: Uint8Array, transform: CompressionStream | DecompressionStream): Promise<Uint8Array> {
  const output = new Blob([new Uint8Array(bytes)]).stream().pipeThrough(transform);
  return new Uint8Array(await new Response(output).arrayBuffer());
}

export const saveFormat: SaveCodec = {
  compress: async (state) => pipe(packr.pack(state), new CompressionStream('gzip')),
  async decompress(bytes) {
    try {
      return packr.unpack(await pipe(bytes, new DecompressionStream('gzip')));
    } catch (cause) {
      throw new Error('The saved data is damaged or incomplete.', { cause });
    }
  },
};
