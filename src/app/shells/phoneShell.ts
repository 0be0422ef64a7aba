/** The error code of a missing file or folder. */
export const FILE_NOT_FOUND = 'OS-PLUG-FILE-0008';

export interface PhonePath {
  /** Relative to the app's data directory. */
  path: string;
  directory: 'Data';
}

/** With the encoding, `data` is text; without it, the file's bytes in Base64. */
export interface PhoneFilesystem {
  writeFile(options: PhonePath & { data: string; encoding?: 'UTF8'; recursive: true }): Promise<unknown>;
  readFile(options: PhonePath & { encoding?: 'UTF8' }): Promise<{ data: string }>;
  readdir(options: PhonePath): Promise<{ files: { name: string; type: 'file' | 'directory' }[] }>;
  rmdir(options: PhonePath & { recursive: true }): Promise<unknown>;
  deleteFile(options: PhonePath): Promise<unknown>;
}

/** Keeps builds of the page beside the one that the app was installed with, and knows which of them runs. */
export interface LiveUpdater {
  /** Without this call the shell takes the running build for failed. */
  notifyAppReady(): Promise<unknown>;
  current(): Promise<{ bundle: { version: string }; native: string }>;
  getFailedUpdate(): Promise<{ bundle: { version: string } } | null>;
  addListener(event: 'download', handler: (progress: { percent: number }) => void): Promise<{ remove(): unknown }>;
  /** Fetches every listed file, and fails when one does not have its digest. */
  download(build: {
    url: string;
    version: string;
    manifest: { path: string; sha256: string; url: string }[];
  }): Promise<{ id: string }>;
  /** Switches the page to a downloaded build. */
  set(build: { id: string }): Promise<unknown>;
}

/** The services that the native shell on phones puts into the page, by plugin name. */
export interface PhoneShell {
  isNativePlatform(): boolean;
  App: {
    addListener(event: 'backButton', listener: () => void): void;
    minimizeApp(): void;
  };
  Filesystem: PhoneFilesystem;
  LiveUpdater: LiveUpdater;
  GameLogin: {
    /** Fails with the code "NOT_SIGNED_IN" for a player who is not. */
    signIn(): Promise<{ authCode: string }>;
    promptSignIn(): Promise<void>;
  };
}

declare global {
  interface Window {
    phoneShell?: PhoneShell;
  }
}

export function getPhoneShell(): PhoneShell | undefined {
  const shell = globalThis.window?.phoneShell;
  return shell?.isNativePlatform() ? shell : undefined;
}

export function isMobileApp(): boolean {
  return getPhoneShell() !== undefined;
}

/** When the handler finds nothing to go back from, the app goes to the background. */
export function addBackButtonHandler(handler: () => boolean): void {
  const app = getPhoneShell()?.App;
  app?.addListener('backButton', () => {
    if (!handler()) app.minimizeApp();
  });
}
