import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { IN_MEMORY, OnlineServices } from '../../services/OnlineServices';
import { pageRoutes } from '../../services/site/fileRoutes';
import { openSite } from '../../services/site/openSite';

export interface TestSite {
  url: string;
  close(): Promise<void>;
}

/** Builds the page with the tests' handle in it, into a folder of its own, and serves it with the services. */
export async function serveTestSite({ minify = false } = {}): Promise<TestSite> {
  const outDir = mkdtempSync(join(tmpdir(), 'kestrova-'));
  // The test runner sets this to "test", which would give the page the libraries' slow development builds.
  process.env.NODE_ENV = 'production';
  await build({ mode: 'test', logLevel: 'error', build: { outDir, emptyOutDir: true, minify } });
  const online = new OnlineServices(IN_MEMORY);
  const site = await openSite({ host: '127.0.0.1', port: 0, online, pages: pageRoutes(outDir) });
  return {
    url: `http://127.0.0.1:${site.port}/`,
    async close() {
      await site.close();
      rmSync(outDir, { recursive: true });
    },
  };
}
