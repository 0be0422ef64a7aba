// Registration is open while the mods' scripts are imported, one after another, and never again.

let isLocked = false;
let baseUrl: string | null = null;

export function setModBaseUrl(scriptUrl: string): void {
  baseUrl = scriptUrl;
}

export function lockRegistration(): void {
  isLocked = true;
  baseUrl = null;
}

export const isRegistrationLocked = () => isLocked;

/** Relative to the script that is being imported; null when none is. */
export function resolveModPath(path: string): string | null {
  if (baseUrl === null) return null;
  try {
    return new URL(path, new URL(baseUrl, globalThis.location?.href)).href;
  } catch {
    return null;
  }
}
