import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build, preview } from 'vite';
import { IN_MEMORY } from '../../services/OnlineServices';
import { withServices } from '../../tools/site';

export interface TestSite {
  url: string;
  close(): Promise<void>;
}

/** Builds the page with the tests' handle in it, into a folder of its own, and serves it with the services. */
export async function serveTestSite(): Promise<TestSite> {
  const outDir = mkdtempSync(join(tmpdir(), 'kestrova-'));
  // The test runner sets this to "test", which would give the page the libraries' slow development builds.
  process.env.NODE_ENV = 'production';
  const config = { mode: 'test', logLevel: 'error', build: { outDir, emptyOutDir: true, minify: false } } as const;
  await build(config);
  const server = await preview(withServices(IN_MEMORY, { ...config, preview: { host: '127.0.0.1', port: 0 } }));
  return {
    url: server.resolvedUrls?.local[0] ?? '',
    async close() {
      await server.close();
      rmSync(outDir, { recursive: true });
    },
  };
}
