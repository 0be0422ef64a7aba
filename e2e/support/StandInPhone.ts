// What the native shell is to the page: its files, its back button, and an updater that really downloads.
import { createHash } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import type { LiveUpdater, PhoneShell } from '@/app/shells/phoneShell';
import { createPhoneFilesystem } from '@/app/storage/testing/folderShells';
import { isRecord } from '@/simulation/foundations/values';
import { pageRoutes } from '../../services/site/fileRoutes';

declare global {
  interface Window {
    /**
     * An error thrown in Node would reach the page without its `code`, so a failure travels as
     * plain data and installShell throws it again.
     */
    askPhone<Answer>(operation: string, argument?: unknown): Promise<{ answer: Answer; failure?: object }>;
  }
}

/**
 * A call from the page goes through askPhone to the entry of that name in operationsFor, which
 * runs in Node. The state here outlives a reload of the page, which is how an installed update is
 * still in force afterwards.
 */
export class StandInPhone {
  nativeVersion = '1.0.0';
  failedBuild: string | null = null;
  /** What every write to the disk fails with, if anything. */
  diskFailure: string | null = null;
  /** The operations that the page has asked for, in order. */
  readonly calls: string[] = [];
  /** What the page showed half way through each download. */
  readonly progressTexts: string[] = [];
  private runningVersion = 'builtin';
  /**
   * `pages` reads this anew for each request, so replacing it in `set` changes what the next load
   * gets.
   */
  private routes;

  constructor(
    installedBuild: string,
    private readonly dataFolder: string,
  ) {
    this.routes = pageRoutes(installedBuild);
  }

  /** Serves the build in force. */
  readonly pages = { fetch: (request: Request) => this.routes.fetch(request) };

  /** Before the page is opened. */
  async attachTo(page: Page): Promise<void> {
    const operations = this.operationsFor(page);
    await page.exposeFunction('askPhone', async (operation: string, argument: never) => {
      this.calls.push(operation);
      try {
        // An operation without an entry answers undefined instead of failing, and is still listed
        // in `calls`.
        return { answer: await operations[operation]?.(argument) };
      } catch (error) {
        const { message, code } = isRecord(error) ? error : { message: String(error), code: undefined };
        return { failure: { message, code } };
      }
    });
    // An init script runs again on every navigation, so the shell is there after the reload in
    // `set` too.
    await page.addInitScript(installShell);
  }

  pressBack(page: Page): Promise<unknown> {
    return page.evaluate(() => dispatchEvent(new Event('phone-back')));
  }

  private operationsFor(page: Page): Record<string, (argument: never) => unknown> {
    const disk = createPhoneFilesystem(join(this.dataFolder, 'files'));
    return {
      ...disk,
      // Stands after the spread to replace the disk's own writeFile. diskFailure is looked up at
      // each write, so a test can set or lift it while the page runs.
      writeFile: (file) => (this.diskFailure ? Promise.reject(new Error(this.diskFailure)) : disk.writeFile(file)),
      signIn: () => Promise.reject({ message: 'Not signed in', code: 'NOT_SIGNED_IN' }),
      current: () => ({ bundle: { version: this.runningVersion }, native: this.nativeVersion }),
      getFailedUpdate: () => this.failedBuild && { bundle: { version: this.failedBuild } },
      download: (build) => this.download(page, build),
      set: ({ id }: { id: string }) => {
        this.runningVersion = id;
        // The id is the version that `download` returned, and so the name of the folder it filled.
        this.routes = pageRoutes(join(this.dataFolder, id));
      },
    };
  }

  private async download(page: Page, { version, manifest }: Parameters<LiveUpdater['download']>[0]) {
    await page.evaluate(() => dispatchEvent(new CustomEvent('phone-download', { detail: { percent: 42 } })));
    // Read before the first file is fetched. innerText waits for the element, so without it on the
    // page the download fails with a timeout.
    this.progressTexts.push(await page.locator('#first_loading_text').innerText());
    for (const { path, sha256, url } of manifest) {
      const content = Buffer.from(await (await fetch(url)).arrayBuffer());
      // The digest is compared before writing, as lower-case hex. A mismatch ends the download
      // with earlier files left in the folder, but the running version stays, since only `set`
      // changes it.
      if (createHash('sha256').update(content).digest('hex') !== sha256) throw new Error(`${path} has another digest`);
      const file = join(this.dataFolder, version, path);
      await mkdir(dirname(file), { recursive: true });
      await writeFile(file, content);
    }
    return { id: version };
  }
}

/** Runs in the page. */
function installShell(): void {
  // Defined inside, because only the function's own source reaches the page. ask('readdir') gives
  // a function that sends its one argument under that name.
  const ask =
    <Answer>(operation: string) =>
    async (argument?: unknown) => {
      const { answer, failure } = await window.askPhone<Answer>(operation, argument);
      if (failure) throw Object.assign(new Error(), failure);
      return answer;
    };
  const shell: PhoneShell = {
    isNativePlatform: () => true,
    App: { addListener: (_, listener) => addEventListener('phone-back', listener), minimizeApp: ask('minimizeApp') },
    GameLogin: { signIn: ask('signIn'), promptSignIn: ask('promptSignIn') },
    Filesystem: {
      writeFile: ask('writeFile'),
      readFile: ask('readFile'),
      readdir: ask('readdir'),
      rmdir: ask('rmdir'),
      deleteFile: ask('deleteFile'),
    },
    LiveUpdater: {
      notifyAppReady: ask('notifyAppReady'),
      current: ask('current'),
      getFailedUpdate: ask('getFailedUpdate'),
      download: ask('download'),
      async addListener(_, handler) {
        // Kept in a constant because removeEventListener needs the very same function.
        const listener = (event: Event) => event instanceof CustomEvent && handler(event.detail);
        addEventListener('phone-download', listener);
        return { remove: () => removeEventListener('phone-download', listener) };
      },
      // The old page is gone before the answer comes.
      set: (build) =>
        ask('set')(build).then(() => {
          // Only now do the routes lead to the new build; an earlier reload could bring the old
          // one back.
          location.reload();
          return new Promise(() => {});
        }),
    },
  };
  window.phoneShell = shell;
}
