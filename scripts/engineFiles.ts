import { cpSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Plugin } from 'vite';

/** Puts the data files of the rendering engine beside the built pages, which load them by their addresses. */
export const engineFiles = (project: string): Plugin => ({
  name: 'engine-files',
  apply: (_config, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  writeBundle({ dir = '' }) {
    // No script of a document is ever run, so the engine's interpreter stays out.
    const filter = (path: string) => !/quickjs/i.test(basename(path));
    for (const folder of ['cmaps', 'standard_fonts', 'wasm', 'iccs']) {
      cpSync(join(project, 'node_modules/pdfjs-dist', folder), join(dir, 'pdfjs', folder), { recursive: true, filter });
    }
  },
});
