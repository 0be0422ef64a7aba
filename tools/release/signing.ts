import { createHash, createPrivateKey, generateKeyPairSync, sign } from 'node:crypto';
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { isAbsolute, join, relative, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { UpdateManifest } from '@/app/updates/manifest';
import { gameVersion } from '@/simulation/version';
import { readReleaseId } from '../build/releaseStamp';

export const MANIFEST_FILE = 'manifest.json';
export const SIGNATURE_FILE = 'manifest.json.sig';

const REPOSITORY = fileURLToPath(new URL('../..', import.meta.url));

/** A key that lies in the repository would be committed one day, and one in the page would be published. */
function refuseKeyInside(folder: string, keyFile: string): void {
  const path = relative(folder, resolve(keyFile));
  if (path.split(sep)[0] !== '..' && !isAbsolute(path)) throw new Error(`Keep the private key outside ${folder}.`);
}

/** Writes the private key, never over another, and returns the public one in hexadecimal digits. */
export function createKeyPair(keyFile: string): string {
  refuseKeyInside(REPOSITORY, keyFile);
  const { privateKey, publicKey } = generateKeyPairSync('ed25519');
  writeFileSync(keyFile, privateKey.export({ type: 'pkcs8', format: 'pem' }), { flag: 'wx', mode: 0o600 });
  return Buffer.from(publicKey.export({ format: 'jwk' }).x ?? '', 'base64url').toString('hex');
}

export function signBuild(folder: string, keyFile: string, minNativeVersion: string): UpdateManifest {
  for (const forbidden of [REPOSITORY, folder]) refuseKeyInside(forbidden, keyFile);
  const key = createPrivateKey(readFileSync(keyFile));
  const buildId = readReleaseId(readFileSync(join(folder, 'index.html'), 'utf8'));
  if (!buildId) throw new Error(`${folder} holds no built page.`);

  const createdAt = new Date().toISOString();
  const manifest = { buildId, minNativeVersion, gameVersion, createdAt, files: describeFiles(folder) };
  const bytes = Buffer.from(JSON.stringify(manifest));
  writeFileSync(join(folder, MANIFEST_FILE), bytes);
  writeFileSync(join(folder, SIGNATURE_FILE), `${sign(null, bytes, key).toString('base64')}\n`);
  return manifest;
}

function describeFiles(folder: string): UpdateManifest['files'] {
  const entries = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((path) => path !== MANIFEST_FILE && path !== SIGNATURE_FILE && !path.startsWith('.'))
    .filter((path) => statSync(join(folder, path)).isFile())
    .sort()
    .map((path) => {
      const content = readFileSync(join(folder, path));
      const sha256 = createHash('sha256').update(content).digest('hex');
      return [path.replaceAll(sep, '/'), { sha256, size: content.length }];
    });
  return Object.fromEntries(entries);
}
