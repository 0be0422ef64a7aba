import { type DBSchema, type IDBPDatabase, openDB, type StoreKey, type StoreNames, type StoreValue } from 'idb';
import { damagedRecord, type SaveBackend, type ScenarioBackend, type StorageBackends } from './backends';
import type { SaveMetadata } from './SaveMetadata';

interface SavesDatabase extends DBSchema {
  saves: { key: string; value: { metadata: SaveMetadata; data: Uint8Array } };
}

interface ScenariosDatabase extends DBSchema {
  scenarios: { key: string; value: object };
}

const openSaves = () =>
  openDB<SavesDatabase>('kestrovaSaves', 2, {
    upgrade(database) {
      // Saves of the first version cannot be read any more.
      if (database.objectStoreNames.contains('saves')) database.deleteObjectStore('saves');
      database.createObjectStore('saves');
    },
  });

const openScenarios = () =>
  openDB<ScenariosDatabase>('kestrovaScenarios', 1, {
    upgrade(database) {
      if (!database.objectStoreNames.contains('scenarios')) database.createObjectStore('scenarios');
    },
  });

/** A connection for each operation: one that the browser has closed behind our back cannot spoil the next save. */
async function using<Schema extends DBSchema, Result>(
  open: () => Promise<IDBPDatabase<Schema>>,
  operation: (database: IDBPDatabase<Schema>) => Promise<Result>,
): Promise<Result> {
  const database = await open();
  try {
    return await operation(database);
  } finally {
    database.close();
  }
}

/**
 * Each in a transaction of its own: a browser keeps large records in files, and a lost one fails its whole transaction. A
 * damaged one may also come back as nothing.
 */
const readEach = <Result>(names: string[], read: (name: string) => Promise<Result>) =>
  Promise.all(
    names.map(async (name) => {
      const record = await read(name).catch((error) => console.warn(`[browserStorage] Cannot read ${name}:`, error));
      return record ?? damagedRecord(name);
    }),
  );

/** What the record replaces is deleted at once, so it must be on the disk by then, or a power cut could take both. */
async function putOnDisk<Schema extends DBSchema, Name extends StoreNames<Schema>>(
  database: IDBPDatabase<Schema>,
  storeName: Name,
  record: StoreValue<Schema, Name>,
  key: StoreKey<Schema, Name>,
): Promise<void> {
  const transaction = database.transaction(storeName, 'readwrite', { durability: 'strict' });
  await Promise.all([transaction.done, transaction.store.put(record, key)]);
}

/** Not awaited: some browsers put the question to the player, and a save must not wait for his answer. */
function askForPersistentStorage(): void {
  navigator.storage?.persist?.().catch(() => {});
}

const saves: SaveBackend = {
  listSaves: () =>
    using(openSaves, async (database) =>
      readEach(await database.getAllKeys('saves'), async (name) => (await database.get('saves', name))?.metadata),
    ),
  save(saveName, metadata, data) {
    askForPersistentStorage();
    return using(openSaves, (database) => putOnDisk(database, 'saves', { metadata, data }, saveName));
  },
  async load(saveName) {
    const record = await using(openSaves, (database) => database.get('saves', saveName));
    if (!record) throw new Error('Save not found');
    return record.data;
  },
  deleteSave: (saveName) => using(openSaves, (database) => database.delete('saves', saveName)),
};

const scenarios: ScenarioBackend = {
  list: () =>
    using(openScenarios, async (database) =>
      readEach(await database.getAllKeys('scenarios'), async (saveName) => {
        const record = await database.get('scenarios', saveName);
        return record && { ...record, saveName };
      }),
    ),
  async save(saveName, record) {
    askForPersistentStorage();
    const plainCopy: object = JSON.parse(JSON.stringify(record));
    await using(openScenarios, (database) => putOnDisk(database, 'scenarios', plainCopy, saveName));
  },
  async load(saveName) {
    const record = await using(openScenarios, (database) => database.get('scenarios', saveName));
    if (!record) throw new Error('Scenario not found');
    return record;
  },
  delete: (saveName) => using(openScenarios, (database) => database.delete('scenarios', saveName)),
};

export const browserStorage: StorageBackends = { saves, scenarios };
