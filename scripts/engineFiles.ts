import { cpSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

const ENGINE = join(import.meta.dirname, '../node_modules/pdfjs-dist');

/** Puts the data files of the rendering engine beside the built pages, which load them by their addresses. */
export const engineFiles = (): Plugin => ({
  name: 'engine-files',
  apply: (_config, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  writeBundle({ dir = '' }) {
    cpSync(join(ENGINE, 'cmaps'), join(dir, 'pdfjs/cmaps'), { recursive: true });
  },
});
