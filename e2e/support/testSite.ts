import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { IN_MEMORY, OnlineServices } from '../../services/OnlineServices';
import { pageRoutes } from '../../services/site/fileRoutes';
import { openSite } from '../../services/site/openSite';

/** For one build of the page, beside another test's browsers. */
export const BUILD_PATIENCE_MS = 300_000;

export interface TestSite {
  url: string;
  pageFolder: string;
  close(): Promise<void>;
}

interface BuildOptions {
  minify?: boolean;
  /** Of a deployment, by the names that they have in its environment. */
  settings?: Record<string, string>;
}

/** Builds the page with the tests' handle in it. */
export async function buildTestPage(outDir: string, { minify = false, settings = {} }: BuildOptions): Promise<void> {
  // The test runner sets this to "test", which would give the page the libraries' slow development builds.
  process.env.NODE_ENV = 'production';
  const define = Object.fromEntries(
    Object.entries(settings).map(([name, value]) => [`import.meta.env.${name}`, JSON.stringify(value)]),
  );
  await build({ mode: 'test', logLevel: 'error', define, build: { outDir, emptyOutDir: true, minify } });
}

/** Builds the page into a folder of its own, and serves it with the services. */
export async function serveTestSite({ minify = false } = {}): Promise<TestSite> {
  const outDir = mkdtempSync(join(tmpdir(), 'kestrova-'));
  await buildTestPage(outDir, { minify });
  const online = new OnlineServices(IN_MEMORY);
  const site = await openSite({ host: '127.0.0.1', port: 0, online, pages: pageRoutes(outDir) });
  return {
    url: `http://127.0.0.1:${site.port}/`,
    pageFolder: outDir,
    async close() {
      await site.close();
      rmSync(outDir, { recursive: true });
    },
  };
}
