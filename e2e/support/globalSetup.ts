/*
 * Builds and serves one site for the whole test run, gives the tests its address and page folder,
 * and returns the closing function as teardown.
 */
import type { TestProject } from 'vitest/node';
import { serveTestSite } from './testSite';

declare module 'vitest' {
  interface ProvidedContext {
    siteUrl: string;
    pageFolder: string;
  }
}

export default async function serveForAllTests(project: TestProject) {
  const site = await serveTestSite();
  project.provide('siteUrl', site.url);
  project.provide('pageFolder', site.pageFolder);
  return site.close;
}
