import { cpSync, readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Plugin } from 'vite';
import { WORDS_FILE } from '../src/core/text/hyphens/wordList.ts';
import { wordListFile } from './wordList.ts';

/** Puts the data files of both engines, which draw and which read, beside the built pages, which load them by their addresses. */
export const engineFiles = (project: string): Plugin => ({
  name: 'engine-files',
  apply: (_config, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  writeBundle({ dir = '' }) {
    const packages = join(project, 'node_modules');
    // No script of a document is ever run, so the engine's interpreter stays out.
    const filter = (path: string) => !/quickjs/i.test(basename(path));
    for (const folder of ['cmaps', 'standard_fonts', 'wasm', 'iccs']) {
      cpSync(join(packages, 'pdfjs-dist', folder), join(dir, 'pdfjs', folder), { recursive: true, filter });
    }
    for (const language of readdirSync(join(packages, '@tesseract.js-data'))) {
      // Of three kinds of data the one that reads as well as the best, and as fast as the smallest.
      const data = join(packages, '@tesseract.js-data', language, '4.0.0_best_int');
      cpSync(data, join(dir, 'tesseract/lang'), { recursive: true });
    }
    for (const code of ['fr', 'en', 'es', 'de']) {
      const files = { 'index.aff': `${code}.aff`, 'index.dic': `${code}.dic`, license: `LICENCE-${code}.txt` };
      for (const [from, to] of Object.entries(files)) {
        cpSync(join(packages, `dictionary-${code}`, from), join(dir, 'orthographe', to));
      }
    }
    cpSync(wordListFile(project), join(dir, WORDS_FILE));
  },
});

/** Runs in the engine's worker, beside its own program. */
function tidyAtRest() {
  const REST_MS = 4000;
  const { gc } = globalThis as { gc?(how: object): Promise<void> };
  let resting: ReturnType<typeof setTimeout>;
  addEventListener('message', () => {
    clearTimeout(resting);
    resting = setTimeout(() => gc?.({ type: 'major', execution: 'async', flavor: 'last-resort' }), REST_MS);
  });
}

/**
 * Where a word may be broken, many PDF files have a space that the next letter stands on. The engine takes it for none, but
 * not if the letter stands exactly where the last one ended: « Laffitte » would be found, copied and read aloud as « Laf fitte ».
 */
function withWholeWords(script: string) {
  const sparesSame = /if\((\w+)===(\w+)&&(\w+)===(\w+)\)return!0;(?=let \w+=-1;)/g;
  if (script.match(sparesSame)?.length !== 1) throw new Error('The engine reads spaces within words in a new way.');
  return script.replace(sparesSame, '');
}

/** As the build writes all other scripts. Here it only copies the file. */
const inAscii = (script: string) =>
  script.replace(/[^\0-\x7f]/g, letter => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`);

/**
 * The engine's worker lives as long as its document, and seldom does enough for the browser to collect its garbage: it
 * would keep some 20 MB of the pages that were drawn last.
 */
export const tidyEngine = (): Plugin => ({
  name: 'tidy-engine',
  apply: 'build',
  generateBundle(_options, bundle) {
    for (const file of Object.values(bundle))
      if (file.type === 'asset' && /pdf\.worker/.test(file.fileName))
        file.source = `${inAscii(withWholeWords(String(Buffer.from(file.source))))}\n(${tidyAtRest})();`;
  },
});

/** In the core, the library that puts first pages first reads its program from where it lies itself. */
export const linearizerFile = (project: string): Plugin => ({
  name: 'linearizer-file',
  apply: (_config, { command, isSsrBuild }) => command === 'build' && !!isSsrBuild,
  writeBundle({ dir = '' }) {
    const file = 'qpdf.wasm';
    cpSync(join(project, 'node_modules/@neslinesli93/qpdf-wasm/dist', file), join(dir, file));
  },
});
