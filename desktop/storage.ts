// Saved games and scenarios as files.
import { join } from 'node:path';
import type { DesktopSaves, DesktopScenarios } from '@/app/shells/desktopBridge';
import { damagedRecord } from '@/app/storage/backends';
import { DataFolder } from './DataFolder';

/** A save is one file, so that it is there whole or not at all: a line of JSON that describes it, then its bytes. */
function splitSave(file: Buffer) {
  const lineEnd = file.indexOf('\n');
  return { description: file.subarray(0, lineEnd), bytes: new Uint8Array(file.subarray(lineEnd + 1)) };
}

/** One damaged file does not hide the others. */
async function listRecords(folder: DataFolder, jsonOf = (file: Buffer) => file): Promise<unknown[]> {
  const records = [];
  for (const saveName of await folder.list()) {
    try {
      records.push({ ...JSON.parse(String(jsonOf(await folder.read(saveName)))), saveName });
    } catch (error) {
      console.warn(`Cannot read ${saveName}: ${error}`);
      records.push(damagedRecord(saveName));
    }
  }
  return records;
}

export function createStorage(dataFolder: string): DesktopSaves & DesktopScenarios {
  const saves = new DataFolder(join(dataFolder, 'saves'), '.save');
  const scenarios = new DataFolder(join(dataFolder, 'scenarios'), '.json');
  return {
    saveGame: async (saveName, metadata, bytes) =>
      saves.write(saveName, Buffer.concat([Buffer.from(`${JSON.stringify(metadata)}\n`), bytes])),
    listSaves: () => listRecords(saves, (file) => splitSave(file).description),
    loadGame: async (saveName) => splitSave(await saves.read(saveName)).bytes,
    deleteSave: (saveName) => saves.delete(saveName),

    saveScenario: (saveName, json) => scenarios.write(saveName, json),
    loadScenario: async (saveName) => String(await scenarios.read(saveName)),
    listScenarios: () => listRecords(scenarios),
    deleteScenario: (saveName) => scenarios.delete(saveName),
  };
}
