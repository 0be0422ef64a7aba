/*
 * Makes the key pair for updates, and signs a built page with it. `signBuild` runs all its checks
 * before it writes anything: where the key lies, whether the folder holds a build, whether that
 * build knows the update addresses and this key, and whether its assets are complete. Only then
 * does it list the files with their hashes and write the manifest and its signature beside them.
 * The public key has one form throughout, hexadecimal digits, so the text printed for a new key is
 * the text searched for in the bundle.
 */
import { createHash, createPrivateKey, createPublicKey, generateKeyPairSync, type KeyObject, sign } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { isAbsolute, join, relative, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { loadEnv } from 'vite';
import type { UpdateManifest } from '@/app/updates/manifest';
import { gameVersion } from '@/simulation/version';
import { groups } from '../../art/groups';
import { readMadeFiles } from '../../art/make';
import { readReleaseId } from '../build/releaseStamp';

export const MANIFEST_FILE = 'manifest.json';
export const SIGNATURE_FILE = 'manifest.json.sig';

/**
 * Two folders up from this one, so it does not depend on where the command is started.
 */
const REPOSITORY = fileURLToPath(new URL('../..', import.meta.url));

/** A key that lies in the repository would be committed one day, and one in the page would be published. */
function refuseKeyInside(folder: string, keyFile: string): void {
  // The path from the folder to the key begins with `..` when the key is outside. For
  // `/work/game`, the key `/work/my.key` gives `../my.key` and passes, while
  // `/work/game/keys/my.key` gives `keys/my.key` and is refused. The whole first part is compared,
  // so a folder named `..keys` still counts as inside. Between two Windows drives the result is
  // absolute, which also means outside.
  const path = relative(folder, resolve(keyFile));
  if (path.split(sep)[0] !== '..' && !isAbsolute(path)) throw new Error(`Keep the private key outside ${folder}.`);
}

/** Writes the private key, never over another, and returns the public one in hexadecimal digits. */
export function createKeyPair(keyFile: string): string {
  refuseKeyInside(REPOSITORY, keyFile);
  const { privateKey } = generateKeyPairSync('ed25519');
  // `wx` makes the write fail if the file exists, and the mode lets only its owner read and write
  // it.
  writeFileSync(keyFile, privateKey.export({ type: 'pkcs8', format: 'pem' }), { flag: 'wx', mode: 0o600 });
  return publicHalf(privateKey);
}

/** In hexadecimal digits. */
function publicHalf(privateKey: KeyObject): string {
  // In a JWK, `x` holds the bare 32 bytes of an Ed25519 public key, which become 64 digits here.
  return Buffer.from(createPublicKey(privateKey).export({ format: 'jwk' }).x ?? '', 'base64url').toString('hex');
}

/** A phone that takes a page without its addresses never looks for an update again. */
function refuseWithoutUpdates(folder: string, key: KeyObject): void {
  const settings = loadEnv('production', REPOSITORY, 'VITE_UPDATE_');
  const code = readdirSync(join(folder, 'bundle'))
    .filter((name) => name.endsWith('.js'))
    .map((name) => readFileSync(join(folder, 'bundle', name), 'utf8'))
    .join();
  for (const name of ['VITE_UPDATE_FILES_URL', 'VITE_UPDATE_MANIFEST_URL', 'VITE_UPDATE_SIGNATURE_URL']) {
    const address = settings[name];
    // Checked before the search, since an empty address would be found in any code.
    if (!address) throw new Error(`Set ${name} before the build and for this command.`);
    if (!code.includes(address)) throw new Error(`${folder} was built without ${name}=${address}. Build it again.`);
  }
  // The public half is derived from the very key that will sign, so a page built for another key
  // is refused.
  if (!code.includes(publicHalf(key)))
    throw new Error(`${folder} was built without VITE_UPDATE_PUBLIC_KEY=${publicHalf(key)}.`);
}

/** The pictures and sounds are made, and a build takes those that are there. */
function refuseIncomplete(folder: string): void {
  for (const group of groups) {
    const files = readMadeFiles(REPOSITORY, group);
    // A group without a list of made files also ends in the error below, because `undefined` does
    // not count as complete.
    if (files?.every((file) => existsSync(join(folder, 'assets', file)))) continue;
    throw new Error(`${folder} was built without all of the ${group.name}. Build it again with "npm run build".`);
  }
}

export function signBuild(folder: string, keyFile: string, minNativeVersion: string): UpdateManifest {
  // The page may be built outside the repository, so its folder is checked too.
  for (const forbidden of [REPOSITORY, folder]) refuseKeyInside(forbidden, keyFile);
  const key = createPrivateKey(readFileSync(keyFile));
  const buildId = readReleaseId(readFileSync(join(folder, 'index.html'), 'utf8'));
  if (!buildId) throw new Error(`${folder} holds no built page.`);
  refuseWithoutUpdates(folder, key);
  refuseIncomplete(folder);

  const createdAt = new Date().toISOString();
  const manifest = { buildId, minNativeVersion, gameVersion, createdAt, files: describeFiles(folder) };
  // The same bytes are signed and written. Formatting the manifest afterwards would break the
  // signature, even with the same content.
  const bytes = Buffer.from(JSON.stringify(manifest));
  writeFileSync(join(folder, MANIFEST_FILE), bytes);
  // Ed25519 has its own hashing built in, hence `null` for the algorithm.
  writeFileSync(join(folder, SIGNATURE_FILE), `${sign(null, bytes, key).toString('base64')}\n`);
  return manifest;
}

function describeFiles(folder: string): UpdateManifest['files'] {
  // The manifest cannot hold its own hash, and leaving both files out lets a folder be signed
  // again. The dot is looked for at the start of the whole path: `.cache/a` is left out,
  // `assets/.a` is not. Sorting keeps the order independent of the file system.
  const entries = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((path) => path !== MANIFEST_FILE && path !== SIGNATURE_FILE && !path.startsWith('.'))
    .filter((path) => statSync(join(folder, path)).isFile())
    .sort()
    .map((path) => {
      const content = readFileSync(join(folder, path));
      const sha256 = createHash('sha256').update(content).digest('hex');
      // Paths get forward slashes on every system, and the size is in bytes, as the content is a
      // buffer.
      return [path.replaceAll(sep, '/'), { sha256, size: content.length }];
    });
  return Object.fromEntries(entries);
}
