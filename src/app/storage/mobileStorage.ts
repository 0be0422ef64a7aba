/** Saves and scenarios as files in the phone app's data directory. */
import { isRecord } from '@/simulation/foundations/values';
import { FILE_NOT_FOUND, type PhoneFilesystem, type PhonePath } from '../shells/phoneShell';
import type { SaveBackend, ScenarioBackend, StorageBackends } from './backends';

/**
 * Names become parts of paths. Without dots and slashes a name such as "../x" cannot climb out of
 * its folder, and an empty name fails too.
 */
const SAFE_NAME = /^[A-Za-z0-9_-]+$/;
/**
 * 8192 bytes at a time: each byte becomes an argument of `String.fromCharCode`, and a call with
 * too many arguments throws a RangeError.
 */
const BASE64_CHUNK_BYTES = 0x2000;

const at = (path: string): PhonePath => ({ path, directory: 'Data' });
const isNotFound = (error: unknown): boolean => isRecord(error) && error.code === FILE_NOT_FOUND;

function checked(name: string): string {
  if (!SAFE_NAME.test(name)) throw new Error('Rejected a storage path outside its directory');
  return name;
}

/**
 * Turns "not found" into undefined and lets other errors through. So deleting what is already gone
 * succeeds, and a folder that was never made lists as empty.
 */
async function unlessMissing<Result>(operation: Promise<Result>): Promise<Result | undefined> {
  try {
    return await operation;
  } catch (error) {
    if (isNotFound(error)) return undefined;
    throw error;
  }
}

function toBase64(bytes: Uint8Array): string {
  let binary = '';
  for (let start = 0; start < bytes.length; start += BASE64_CHUNK_BYTES) {
    binary += String.fromCharCode(...bytes.subarray(start, start + BASE64_CHUNK_BYTES));
  }
  // Encoded in one go after the loop, so the chunks need not be multiples of three bytes and no
  // padding lands in the middle.
  return btoa(binary);
}

const fromBase64 = (text: string): Uint8Array => Uint8Array.from(atob(text), (character) => character.charCodeAt(0));

async function readJson(files: PhoneFilesystem, path: string): Promise<unknown> {
  return JSON.parse((await files.readFile({ ...at(path), encoding: 'UTF8' })).data);
}

async function writeJson(files: PhoneFilesystem, path: string, value: object): Promise<void> {
  await files.writeFile({ ...at(path), data: JSON.stringify(value), encoding: 'UTF8', recursive: true });
}

async function namesIn(files: PhoneFilesystem, folder: string, type: 'file' | 'directory'): Promise<string[]> {
  const entries = (await unlessMissing(files.readdir(at(folder))))?.files ?? [];
  return entries.filter((entry) => entry.type === type).map((entry) => entry.name);
}

/** A folder for each save. The metadata is written last, so a folder without it is a save that was cut short. */
function createSaves(files: PhoneFilesystem): SaveBackend {
  // The names being saved in this run of the app. It lives in memory only, so after a restart an
  // unfinished folder counts as interrupted.
  const beingWritten = new Set<string>();
  const folderOf = (saveName: string) => `saves/${checked(saveName)}`;

  async function deleteSave(saveName: string): Promise<void> {
    await unlessMissing(files.rmdir({ ...at(folderOf(saveName)), recursive: true }));
  }

  // Gives a list of one or none, which `listSaves` flattens.
  async function readMetadata(saveName: string): Promise<unknown[]> {
    // Asked before the read as well as after: the save may finish while the answer "missing" is on its way.
    const wasBeingWritten = beingWritten.has(saveName);
    try {
      const metadata = await readJson(files, `${folderOf(saveName)}/metadata.json`);
      // The name inside must match the folder, because loading and deleting find the folder by the
      // listed name.
      return isRecord(metadata) && metadata.saveName === saveName ? [metadata] : [];
    } catch (error) {
      // Only a folder whose metadata is missing, with no save under way before or after the read,
      // is removed. Metadata that exists but cannot be parsed is left out of the list, and its
      // folder stays.
      if (!isNotFound(error) || wasBeingWritten || beingWritten.has(saveName)) return [];
      await deleteSave(saveName).catch((reason) =>
        console.warn('[mobileStorage] Could not remove an interrupted save:', reason),
      );
      return [];
    }
  }

  return {
    deleteSave,
    async listSaves() {
      const names = (await namesIn(files, 'saves', 'directory')).filter((name) => SAFE_NAME.test(name));
      return (await Promise.all(names.map(readMetadata))).flat();
    },
    async save(saveName, metadata, bytes) {
      const folder = folderOf(saveName);
      // Marked before the first write, because from then until the metadata is written the folder
      // looks just like an interrupted save. The mark goes even when a write fails, so a later
      // listing can clear the remains.
      beingWritten.add(saveName);
      try {
        // The bytes go as base64 text with no encoding named, and `load` reads them back in the
        // same way.
        await files.writeFile({ ...at(`${folder}/data.gz`), data: toBase64(bytes), recursive: true });
        await writeJson(files, `${folder}/metadata.json`, metadata);
      } finally {
        beingWritten.delete(saveName);
      }
    },
    async load(saveName) {
      return fromBase64((await files.readFile(at(`${folderOf(saveName)}/data.gz`))).data);
    },
  };
}

/** Each scenario is in two files, written one after the other, so that one is whole whenever the app ends. */
function createScenarios(files: PhoneFilesystem): ScenarioBackend {
  const pathOf = (saveName: string) => `scenarios/${checked(saveName)}.json`;
  const sparePathOf = (saveName: string) => `scenarios/${checked(saveName)}.spare`;
  // A missing file and one cut off in the middle of its JSON both count as not whole.
  const isWhole = (path: string) => readJson(files, path).then(isRecord, () => false);

  async function load(saveName: string): Promise<unknown> {
    try {
      return await readJson(files, pathOf(saveName));
    } catch (error) {
      // Reached when the main file is missing or unreadable. If the spare is no better, the error
      // of the main file is the one thrown.
      const spare = await readJson(files, sparePathOf(saveName)).catch(() => null);
      if (spare) return spare;
      throw error;
    }
  }

  async function readListed(saveName: string): Promise<unknown[]> {
    const record = await load(saveName).catch(() => null);
    return isRecord(record) ? [{ ...record, saveName }] : [];
  }

  return {
    load,
    async list() {
      const fileNames = await namesIn(files, 'scenarios', 'file');
      // "a.json" and "a.spare" both give "a", and the set below makes them one entry. A scenario
      // of which only the spare is left is therefore still listed.
      const saveNames = fileNames.flatMap((name) => /^(.*)\.(?:json|spare)$/.exec(name)?.[1] ?? []);
      return (await Promise.all([...new Set(saveNames)].map(readListed))).flat();
    },
    async save(saveName, record) {
      const paths = [sparePathOf(saveName), pathOf(saveName)];
      // After an interrupted write the spare may be the only whole one: then it is written last.
      const isSpareNeeded = !(await isWhole(pathOf(saveName))) && (await isWhole(sparePathOf(saveName)));
      // Normally the spare goes first, while the main file stays whole. If the main file is broken
      // and the spare whole, the order turns round, so the good spare is touched only after the
      // main file has been written.
      for (const path of isSpareNeeded ? paths.reverse() : paths) await writeJson(files, path, record);
    },
    async delete(saveName) {
      // Both files must go: a spare left alone would still be listed and loaded.
      for (const path of [sparePathOf(saveName), pathOf(saveName)]) await unlessMissing(files.deleteFile(at(path)));
    },
  };
}

export function createMobileStorage(files: PhoneFilesystem): StorageBackends {
  return { saves: createSaves(files), scenarios: createScenarios(files) };
}
