// Bundles a TypeScript tool and runs it. Unlike tsx this adds no wrappers around functions, so what the tool
// measures is what a player's browser runs.
import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'esbuild';

const FOLDER = resolve('.cache/tools');

function isRunning(pid) {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return error.code === 'EPERM';
  }
}

/** A tool that a signal ends leaves its bundle behind. */
function clearLeftovers() {
  mkdirSync(FOLDER, { recursive: true });
  for (const name of readdirSync(FOLDER)) {
    if (!isRunning(Number.parseInt(name, 10))) rmSync(join(FOLDER, name), { force: true });
  }
}

clearLeftovers();
const [entry] = process.argv.splice(2, 1);
const outfile = join(FOLDER, `${process.pid}.mjs`);
await build({ entryPoints: [entry], outfile, bundle: true, platform: 'node', format: 'esm', packages: 'external' });
process.on('exit', () => rmSync(outfile, { force: true }));
await import(pathToFileURL(outfile).href);
