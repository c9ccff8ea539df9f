import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { CMapSource } from '../../core/pdfFonts/cmapSource';

/** The rendering engine's packed CMaps, from the folder that holds them. */
export const cmapsIn =
  (folder: string): CMapSource =>
  fileName => {
    const file = join(folder, fileName);
    return existsSync(file) ? readFileSync(file) : null;
  };
