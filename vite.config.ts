import { cp } from 'node:fs/promises';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { defineConfig, type Plugin } from 'vite';
import { markBuild } from './services/site/buildMark.ts';
import { makeLanguageFiles } from './tools/build/languageFiles.ts';
import { stampRelease } from './tools/build/releaseStamp.ts';

const fromRoot = (path: string): string => fileURLToPath(new URL(path, import.meta.url));

/** The page loads `assets/` by address. The dev server finds the folder where it lies; a build gets a copy. */
function copyGameAssets(): Plugin {
  return {
    name: 'copy-game-assets',
    apply: 'build',
    async writeBundle({ dir = 'dist' }) {
      await cp(fromRoot('./assets'), resolve(dir, 'assets'), { recursive: true });
    },
  };
}

/**
 * Puts every component's style into one cascade layer, above the general sheet and below the touch sheet.
 * The order of the layers is repeated in each piece, since whichever piece loads first fixes it.
 */
function layerComponentStyles(): Plugin {
  return {
    name: 'layer-component-styles',
    enforce: 'pre',
    transform(source, id) {
      if (!id.includes('?vue&type=style')) return null;
      return { code: `@layer general, components, touch; @layer components {${source}}`, map: null };
    },
  };
}

// `--mode test` builds the same page, but hands the browser tests a handle on it (src/app/page/testHandle.ts).
export default defineConfig({
  base: './',
  // Without a fallback to index.html, a missing picture fails as it should.
  appType: 'mpa',
  publicDir: false,
  plugins: [
    layerComponentStyles(),
    vue({ template: { transformAssetUrls: false } }),
    copyGameAssets(),
    makeLanguageFiles(),
    stampRelease(),
    markBuild(),
  ],
  resolve: { alias: { '@': fromRoot('./src') } },
  worker: { format: 'es' },
  build: {
    target: 'es2022',
    assetsDir: 'bundle',
    license: { fileName: 'assets/licences/libraries.txt' },
    // The first bundle carries all eleven languages.
    chunkSizeWarningLimit: 2000,
    rolldownOptions: { input: ['index.html', 'launcher.html', 'notfound.html'].map(fromRoot) },
  },
});
