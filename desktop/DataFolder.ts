import { randomUUID } from 'node:crypto';
import { lstat, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isRecord } from '@/simulation/foundations/values';

const PLAIN_NAME = /^[\w-]{1,200}$/;
/** The sign-in seeds lie in such a file. */
const OWNER_ONLY = 0o600;
const DRAFT_ENDING = '.part';
/** By then nobody is writing it any more. */
const DRAFT_LIFE_MS = 60 * 60 * 1000;

export function isMissing(error: unknown): boolean {
  return isRecord(error) && (error.code === 'ENOENT' || error.code === 'ENOTDIR');
}

/** The files of one kind in one folder. Names come from a page, so none leads out of it, by ".." or by a link. */
export class DataFolder {
  constructor(
    private readonly folder: string,
    private readonly extension: string,
  ) {
    this.deleteOldDrafts().catch(() => {});
  }

  async list(): Promise<string[]> {
    const entries = await readdir(this.folder, { withFileTypes: true }).catch((error) => {
      if (isMissing(error)) return [];
      throw error;
    });
    return entries
      .filter((entry) => entry.isFile() && entry.name.endsWith(this.extension))
      .map(({ name }) => name.slice(0, -this.extension.length))
      .filter((name) => PLAIN_NAME.test(name));
  }

  async read(name: unknown): Promise<Buffer> {
    const path = this.pathOf(name);
    if (!(await lstat(path)).isFile()) throw new Error(`${name} is not a file.`);
    return readFile(path);
  }

  /** The new file takes the old one's place only once it is whole and on the disk. */
  async write(name: unknown, content: string | Uint8Array): Promise<void> {
    const path = this.pathOf(name);
    const draft = join(this.folder, randomUUID() + DRAFT_ENDING);
    await mkdir(this.folder, { recursive: true });
    try {
      await writeFile(draft, content, { flag: 'wx', mode: OWNER_ONLY, flush: true });
      await rename(draft, path);
    } finally {
      await rm(draft, { force: true });
    }
  }

  async delete(name: unknown): Promise<void> {
    await rm(this.pathOf(name), { force: true });
  }

  /** A shell that is killed while it writes leaves them behind. */
  private async deleteOldDrafts(): Promise<void> {
    const drafts = (await readdir(this.folder)).filter((name) => name.endsWith(DRAFT_ENDING));
    for (const path of drafts.map((name) => join(this.folder, name))) {
      if ((await lstat(path)).mtimeMs < Date.now() - DRAFT_LIFE_MS) await rm(path);
    }
  }

  private pathOf(name: unknown): string {
    if (typeof name !== 'string' || !PLAIN_NAME.test(name)) throw new Error('That is not a name for a file.');
    return join(this.folder, name + this.extension);
  }
}
