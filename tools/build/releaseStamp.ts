import { spawnSync } from 'node:child_process';
import type { Plugin } from 'vite';
import { gameVersion } from '../../src/simulation/version.ts';

function makeReleaseId(): string {
  const time = new Date().toISOString().replace(/\D/g, '');
  const commit = spawnSync('git', ['rev-parse', '--short', 'HEAD'], { encoding: 'utf8' }).stdout?.trim();
  return [gameVersion, time, commit || 'local'].join('-');
}

/** The id stands in the page and in no bundle, so that an unchanged bundle keeps its name from build to build. */
export function stampRelease(): Plugin {
  const content = makeReleaseId();
  return {
    name: 'stamp-release',
    transformIndexHtml: () => [{ tag: 'meta', attrs: { name: 'release', content }, injectTo: 'head' }],
  };
}

export function readReleaseId(html: string): string | undefined {
  return /<meta name="release" content="([^"]+)"/.exec(html)?.[1];
}
