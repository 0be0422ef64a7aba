import { createHash } from 'node:crypto';
import { readdir, readFile, realpath, stat } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { setImmediate as nextRound } from 'node:timers/promises';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

/** The two highest qualities take many seconds for the map, while its first visitor waits. */
const BROTLI_QUALITY = 9;

/** The better one first. Browsers accept Brotli only over HTTPS and on loopback. */
export const ENCODINGS = ['br', 'gzip'] as const;
type Encoding = (typeof ENCODINGS)[number];
type Bytes = Buffer<ArrayBuffer>;

const compressors: Record<Encoding, (bytes: Bytes) => Promise<Bytes>> = {
  br: (bytes) => promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: BROTLI_QUALITY } }),
  gzip: (bytes) => promisify(gzip)(bytes, { level: constants.Z_BEST_COMPRESSION }),
};

export interface Shelf {
  find(name: string): Promise<ShelvedFile | null>;
}

export class ShelvedFile {
  /** Of the content, so that a new build leaves unchanged pictures in the browsers' caches. */
  readonly hash: string;
  private lastInLine = Promise.resolve();
  private readonly compressed: Partial<Record<Encoding, Promise<Bytes>>> = {};

  constructor(readonly bytes: Bytes) {
    this.hash = createHash('sha256').update(bytes).digest('base64url');
  }

  async encodedAs(encoding: Encoding): Promise<Bytes> {
    this.compressed[encoding] ??= compressors[encoding](this.bytes);
    const bytes = await this.compressed[encoding];
    // All at once, those who have waited for it would hold up the relay.
    this.lastInLine = this.lastInLine.then(() => nextRound());
    await this.lastInLine;
    return bytes;
  }
}

/** The files of a folder, each read once and again when it changes. All readers share its bytes, however slow. */
export class FileShelf implements Shelf {
  private readonly files = new Map<string, { version: string; file: Promise<ShelvedFile> }>();

  constructor(private readonly folder: string) {}

  /** All that the folder holds now, whatever becomes of it. */
  async copy(): Promise<Shelf> {
    const names = await readdir(this.folder, { recursive: true });
    const paths = names.map((name) => `/${name.replaceAll(sep, '/')}`);
    const copies = new Map(await Promise.all(paths.map(async (path) => [path, await this.find(path)] as const)));
    return { find: async (path) => copies.get(path) ?? null };
  }

  /** Null for what is missing, hidden, or outside the folder, be it by ".." or by a link. */
  async find(name: string): Promise<ShelvedFile | null> {
    if (name.split(/[/\\]/).some((part) => part.startsWith('.'))) return null;
    try {
      const [root, path] = await Promise.all([realpath(this.folder), realpath(join(this.folder, name))]);
      return path.startsWith(root + sep) ? await this.read(path) : null;
    } catch {
      return null;
    }
  }

  private async read(path: string): Promise<ShelvedFile | null> {
    const stats = await stat(path);
    if (!stats.isFile()) return null;
    const version = `${stats.size} ${stats.mtimeMs}`;
    const known = this.files.get(path);
    if (known?.version === version) return known.file;
    const file = readFile(path).then((bytes) => new ShelvedFile(bytes));
    this.files.set(path, { version, file });
    file.catch(() => this.files.delete(path));
    return file;
  }
}
