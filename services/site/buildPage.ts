import { renameSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { build } from 'vite';
import { isBuildCurrent } from './buildMark';
import { FileShelf, type Shelf } from './FileShelf';

const PAGE_FOLDER = 'dist';

/** Elsewhere first, so that a build which fails or is broken off leaves the last one whole. */
async function replacePage(): Promise<void> {
  const outDir = resolve(`.cache/page-${process.pid}`);
  try {
    await build({ logLevel: 'warn', build: { outDir } });
    rmSync(PAGE_FOLDER, { recursive: true, force: true });
    renameSync(outDir, PAGE_FOLDER);
  } finally {
    rmSync(outDir, { recursive: true, force: true });
  }
}

/** Resolves with a copy of the built page, which a later build does not touch. */
export async function openBuiltPage(): Promise<Shelf> {
  if (!isBuildCurrent(PAGE_FOLDER)) {
    console.log('Building the page...');
    await replacePage();
  }
  return new FileShelf(PAGE_FOLDER).copy();
}
