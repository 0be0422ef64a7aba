/*
 * Reads which mods lie in a folder, which of them the player has switched on and in what order
 * they can run, and hands out their files. Questions about installed or running mods go through
 * one survey, which joins the folder's contents with the kept list of enabled ids and sorts out
 * the load order. An id from outside is looked up in the folder listing before a path is built
 * from it or it is put on the list. Between calls, only that list and the complaints already
 * printed are kept.
 */
import { createHash } from 'node:crypto';
import { mkdir, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { InstalledMod } from '@/app/shells/launcherBridge';
import { isRecord } from '@/simulation/foundations/values';
import { FileShelf, type ShelvedFile } from '../services/site/FileShelf';
import { KeptList } from './KeptList';

export interface Mod {
  /** The name of its folder. */
  id: string;
  name: string;
  version: string;
  author?: string;
  /** Ids. */
  dependencies: string[];
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

/**
 * Throws on broken JSON or a wrong field, and `readMod` turns that into a complaint. JSON that is
 * no object counts as empty and so fails for want of a name. A missing "dependencies" means none,
 * but null is refused, since the default stands in only for undefined. An unusable author is
 * merely dropped.
 */
function readDescription(id: string, json: string): Mod {
  const description: unknown = JSON.parse(json);
  const { name, version, author, dependencies = [] } = isRecord(description) ? description : {};
  if (!isText(name) || !isText(version)) throw new Error('mod.json needs a "name" and a "version", both texts');
  if (!Array.isArray(dependencies) || !dependencies.every(isText)) throw new Error('"dependencies" is no list of ids');
  return { id, name, version, author: isText(author) ? author : undefined, dependencies };
}

/** By id, each after what it needs. A mod that needs one that is absent, or that is part of a ring, never gets its turn. */
function inLoadOrder(sortedById: Mod[]): Mod[] {
  const loaded = new Map<string, Mod>();
  const findNext = () =>
    sortedById.find((mod) => !loaded.has(mod.id) && mod.dependencies.every((id) => loaded.has(id)));
  // Each turn searches from the front again, because the last mod may have freed an earlier one.
  // With a needing z, the list a, m, z gives m, then z, then a. The search ends when nobody left
  // has all its needs loaded.
  for (let mod = findNext(); mod; mod = findNext()) loaded.set(mod.id, mod);
  return [...loaded.values()];
}

/** The player's mods. They are read anew at every question, since he may have copied one in meanwhile. */
export class ModFolder {
  private readonly enabledIds: KeptList;
  /**
   * Keeps a page that asks again and again from filling the console with the same line. A
   * different error for the same mod is still printed.
   */
  private readonly complaints = new Set<string>();

  constructor(
    private readonly folder: string,
    dataFolder: string,
  ) {
    this.enabledIds = new KeptList(dataFolder, 'enabledMods');
  }

  async getInstalled(): Promise<InstalledMod[]> {
    const { installed, enabled, running } = await this.survey();
    const nameOf = (id: string) => installed.find((mod) => mod.id === id)?.name ?? id;
    // A need counts as missing unless it runs, so one that is installed but switched off, or
    // itself held up, is named too. `nameOf` falls back to the id for a mod that is not installed.
    return installed.map((mod) => ({
      id: mod.id,
      name: mod.name,
      author: mod.author,
      version: mod.version,
      enabled: enabled.includes(mod),
      isWorkshopMod: false,
      missingDependencies: mod.dependencies.filter((id) => !running.some((other) => other.id === id)).map(nameOf),
    }));
  }

  /** In load order. */
  async getRunning(): Promise<Mod[]> {
    return (await this.survey()).running;
  }

  /**
   * Null when no mod runs. The pairs are hashed in load order, so the order must depend on the
   * mods alone and not on how the disk lists them.
   */
  async getHash(): Promise<string | null> {
    const versions = (await this.getRunning()).map(({ id, version }) => [id, version]);
    return versions.length > 0 ? createHash('sha256').update(JSON.stringify(versions)).digest('hex') : null;
  }

  async setEnabled(id: string, isEnabled: boolean): Promise<void> {
    if (!(await this.listIds()).includes(id)) throw new Error('There is no such mod.');
    await this.enabledIds.set(id, isEnabled);
  }

  /** Null for whatever does not lie within that mod's own folder. */
  async findFile(id: string, path: string): Promise<ShelvedFile | null> {
    return (await this.listIds()).includes(id) ? new FileShelf(join(this.folder, id)).find(path) : null;
  }

  /** A link is no folder. */
  private async listIds(): Promise<string[]> {
    await mkdir(this.folder, { recursive: true });
    const entries = await readdir(this.folder, { withFileTypes: true });
    // An entry's `isDirectory` is false for a symbolic link, even one to a folder. The sorting
    // gives `inLoadOrder` its order by id, which `readdir` does not promise.
    return entries.flatMap((entry) => (entry.isDirectory() && !entry.name.startsWith('.') ? entry.name : [])).sort();
  }

  private async survey() {
    const [ids, enabledIds] = await Promise.all([this.listIds(), this.enabledIds.read()]);
    const installed = (await Promise.all(ids.map((id) => this.readMod(id)))).filter((mod) => mod !== null);
    // These are the same objects as in `installed`, which is what lets `getInstalled` test them
    // with `includes`. Listed ids whose folder is gone or unreadable drop out here.
    const enabled = installed.filter(({ id }) => enabledIds.includes(id));
    return { installed, enabled, running: inLoadOrder(enabled) };
  }

  /**
   * Gives null instead of throwing for a bad description or an absent file, so that one broken mod
   * does not take the others down with it.
   */
  private async readMod(id: string): Promise<Mod | null> {
    const files = new FileShelf(join(this.folder, id));
    const [description, script] = await Promise.all([files.find('mod.json'), files.find('main.js')]);
    try {
      if (!description || !script) throw new Error('a mod needs a mod.json and a main.js');
      // Unlike a buffer's own `toString`, this drops the byte order mark that some editors write.
      return readDescription(id, new TextDecoder().decode(description.bytes));
    } catch (error) {
      const complaint = `[mods] Leaving out ${id}: ${error instanceof Error ? error.message : error}`;
      if (!this.complaints.has(complaint)) console.warn(complaint);
      this.complaints.add(complaint);
      return null;
    }
  }
}
