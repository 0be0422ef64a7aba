/*
 * Puts a mod folder on disk for a test: a JSON description built from defaults and the caller's
 * fields, and a script beside it.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Installs a mod, or changes an installed one. */
export function writeMod(modsFolder: string, id: string, description: object = {}, script = ''): void {
  mkdirSync(join(modsFolder, id), { recursive: true });
  // The given description is spread last, so it can replace the default name and version.
  writeFileSync(join(modsFolder, id, 'mod.json'), JSON.stringify({ name: `Mod ${id}`, version: '1', ...description }));
  writeFileSync(join(modsFolder, id, 'main.js'), script);
}
