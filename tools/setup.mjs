// Brings a checkout up to date: packages, pictures and sounds, and with --browser a Chromium for the desktop shell and the tests.
// Plain JavaScript, since it runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { findChromium } from '../desktop/findChromium.mjs';

const INSTALL_STAMP = 'node_modules/.installed-lock-hash';

function fail(message) {
  console.error(message);
  process.exit(1);
}

function run(command) {
  if (spawnSync(command, { shell: true, stdio: 'inherit' }).status !== 0) fail(`Set-up failed at: ${command}`);
}

function installPackages() {
  const lockHash = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
  if (existsSync(INSTALL_STAMP) && readFileSync(INSTALL_STAMP, 'utf8') === lockHash) return;
  run(existsSync('node_modules') ? 'npm install --include=dev --no-save' : 'npm ci --include=dev');
  writeFileSync(INSTALL_STAMP, lockHash);
}

function hasChromium() {
  try {
    return findChromium() !== undefined;
  } catch (error) {
    fail(error.message);
  }
}

function installChromium() {
  if (hasChromium()) return;
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) {
    fail('This needs Chromium: install it (Debian: apt-get install chromium), or name its program in CHROMIUM.');
  }
  run('apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq chromium fonts-noto-color-emoji');
}

installPackages();
if (process.argv.includes('--browser')) installChromium();
run('npm run --silent art -- --stale');
