// What a publisher says of a build. Whoever signs it and the phone that reads it both go by this file.

import { isRecord } from '@/simulation/foundations/values';

export interface UpdateManifest {
  /** The release id of the offered build. */
  buildId: string;
  /** The oldest native shell that can run it, as dotted numbers. */
  minNativeVersion: string;
  /** By path within the build. */
  files: Record<string, { sha256: string; size: number }>;
}

const SHA_256 = /^[0-9a-f]{64}$/i;

function staysInsideBuild(path: string): boolean {
  const names = path.split(/[/\\]/);
  return names[0] !== '' && !names.includes('..');
}

function isFileEntry(entry: unknown): boolean {
  if (!isRecord(entry) || typeof entry.sha256 !== 'string' || typeof entry.size !== 'number') return false;
  return SHA_256.test(entry.sha256) && Number.isInteger(entry.size) && entry.size >= 0;
}

function isManifest(value: unknown): value is UpdateManifest {
  if (!isRecord(value)) return false;
  const { buildId, minNativeVersion, files } = value;
  if (typeof buildId !== 'string' || !buildId || typeof minNativeVersion !== 'string' || !isRecord(files)) return false;
  return Object.entries(files).every(([path, entry]) => staysInsideBuild(path) && isFileEntry(entry));
}

export function readManifest(bytes: Uint8Array): UpdateManifest {
  const manifest: unknown = JSON.parse(new TextDecoder().decode(bytes));
  if (!isManifest(manifest)) throw new Error('The update manifest is malformed');
  return manifest;
}

/** Compares number by number, so that 1.10 is newer than 1.9 and 1.0 equals 1.0.0. */
export function isVersionAtLeast(version: string, minimum: string): boolean {
  const numbersOf = (text: string) => text.split('.').map((digits) => Number.parseInt(digits, 10) || 0);
  const own = numbersOf(version);
  const needed = numbersOf(minimum);
  const firstDifference = needed.map((number, index) => (own[index] ?? 0) - number).find(Boolean);
  return (firstDifference ?? 0) >= 0;
}
