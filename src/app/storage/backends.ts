import type { SaveMetadata } from './SaveMetadata';

/** What comes back from a backend is unknown until the caller has checked it. */
export interface SaveBackend {
  listSaves(): Promise<unknown[]>;
  save(saveName: string, metadata: SaveMetadata, bytes: Uint8Array): Promise<void>;
  load(saveName: string): Promise<Uint8Array>;
  deleteSave(saveName: string): Promise<void>;
}

export interface ScenarioBackend {
  /** The stored records, each with its `saveName` added. */
  list(): Promise<unknown[]>;
  save(saveName: string, record: object): Promise<void>;
  load(saveName: string): Promise<unknown>;
  delete(saveName: string): Promise<void>;
}

export interface StorageBackends {
  saves: SaveBackend;
  scenarios: ScenarioBackend;
}

/** Listed in place of a record that cannot be read, so that the player sees it and can delete it. */
export const damagedRecord = (saveName: string) => ({ saveName, title: saveName, displayName: saveName });

/** The time in base 36 and a few random digits, fit for a file name. */
export function uniqueSuffix(randomDigits: number): string {
  return `${Date.now().toString(36)}_${Math.random()
    .toString(36)
    .slice(2, 2 + randomDigits)}`;
}
