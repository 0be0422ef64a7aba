/** A stand-in for the phone's files, which writes to a real folder. */
import { mkdtempSync } from 'node:fs';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished } from 'vitest';
import { FILE_NOT_FOUND, type PhoneFilesystem } from '../../shells/phoneShell';

/**
 * Call it only while a test is running, because onTestFinished needs a current test to attach the
 * removal to.
 */
export function createTestFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'kestrova-storage-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  return folder;
}

export function createPhoneFilesystem(root: string): PhoneFilesystem {
  // Passed to catch, and never returns: a missing file becomes the error code that the phone's
  // shell uses, and any other error goes on unchanged.
  const asShellError = (error: NodeJS.ErrnoException): never => {
    throw error.code === 'ENOENT' ? Object.assign(new Error('File not found'), { code: FILE_NOT_FOUND }) : error;
  };
  return {
    async writeFile({ path, data, encoding }) {
      await mkdir(dirname(join(root, path)), { recursive: true });
      // With an encoding the data is text. Without one it is base64 that stands for bytes, and
      // readFile below follows the same rule.
      await writeFile(join(root, path), data, encoding ? 'utf8' : 'base64');
    },
    async readFile({ path, encoding }) {
      return { data: await readFile(join(root, path), encoding ? 'utf8' : 'base64').catch(asShellError) };
    },
    async readdir({ path }) {
      const entries = await readdir(join(root, path), { withFileTypes: true }).catch(asShellError);
      return { files: entries.map((entry) => ({ name: entry.name, type: entry.isFile() ? 'file' : 'directory' })) };
    },
    // Without the force option, removing a folder that is missing rejects, so the caller gets the
    // shell's error code here too.
    rmdir: ({ path }) => rm(join(root, path), { recursive: true }).catch(asShellError),
    deleteFile: ({ path }) => rm(join(root, path)).catch(asShellError),
  };
}
