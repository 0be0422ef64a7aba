/*
 * Stores the generated world as one JSON file per key of WorldFiles, so a key doubles as the file
 * name and gives the type that comes back when it is read.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import type { WorldData } from '@/simulation/provinces/worldData';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';

/** The contents of assets/world/, by file name. */
export interface WorldFiles extends Required<WorldData> {
  builtInScenario1936: MapConfiguration;
  builtInScenarioModernDay: MapConfiguration;
}

const FOLDER = new URL('../assets/world/', import.meta.url);

export function writeWorldFiles(files: WorldFiles): void {
  mkdirSync(FOLDER, { recursive: true });
  for (const [name, content] of Object.entries(files)) {
    writeFileSync(new URL(`${name}.json`, FOLDER), `${JSON.stringify(content)}\n`);
  }
}

/**
 * The parsed JSON is not checked against the type.
 */
export function readWorldFile<Name extends keyof WorldFiles>(name: Name): WorldFiles[Name] {
  return JSON.parse(readFileSync(new URL(`${name}.json`, FOLDER), 'utf8'));
}
