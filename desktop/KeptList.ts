import { DataFolder, isMissing } from './DataFolder';

/** Texts that the shell remembers, as a JSON list in one file of its data folder. */
export class KeptList {
  private readonly files: DataFolder;
  private lastChange: Promise<unknown> = Promise.resolve();

  constructor(
    dataFolder: string,
    private readonly name: string,
  ) {
    this.files = new DataFolder(dataFolder, '.json');
  }

  async read(): Promise<string[]> {
    try {
      const kept: unknown = JSON.parse(String(await this.files.read(this.name)));
      return Array.isArray(kept) ? kept.filter((entry) => typeof entry === 'string') : [];
    } catch (error) {
      if (error instanceof SyntaxError || isMissing(error)) return [];
      throw error;
    }
  }

  /** Changes wait for each other, so that none is lost. */
  set(text: unknown, isListed: boolean): Promise<void> {
    const change = this.lastChange.then(async () => {
      if (typeof text !== 'string') throw new TypeError('Only a text can be listed.');
      const others = (await this.read()).filter((entry) => entry !== text);
      await this.files.write(this.name, JSON.stringify(isListed ? [...others, text] : others));
    });
    this.lastChange = change.catch(() => {});
    return change;
  }
}
