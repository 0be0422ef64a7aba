/*
 * A Vite plugin that turns the JSON texts of each listed language into a script. A build emits the
 * scripts as assets, and the development server answers the same paths. Both ways go through
 * sourceOf, which needs the root that configResolved has stored before.
 */
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Plugin } from 'vite';
import { languageFilePath, writeLanguageFile } from '../../src/localisation/languageFiles.ts';
import { LANGUAGE_LIST, type LanguageId } from '../../src/localisation/languageList.ts';

/** Makes a file of each language from the same sources that the game page carries. */
export function makeLanguageFiles(): Plugin {
  let root = '';
  const sourceOf = (id: LanguageId) =>
    writeLanguageFile(id, JSON.parse(readFileSync(resolve(root, `src/localisation/texts/${id}.json`), 'utf8')));
  return {
    name: 'make-language-files',
    configResolved(config) {
      root = config.root;
    },
    generateBundle() {
      for (const { id } of LANGUAGE_LIST) {
        this.emitFile({ type: 'asset', fileName: languageFilePath(id), source: sourceOf(id) });
      }
    },
    configureServer({ middlewares }) {
      for (const { id } of LANGUAGE_LIST) {
        // The texts are read anew at each request, so an edited JSON file shows without a restart.
        middlewares.use(`/${languageFilePath(id)}`, (_request, response) => {
          response.setHeader('Content-Type', 'text/javascript; charset=utf-8').end(sourceOf(id));
        });
      }
    },
  };
}
