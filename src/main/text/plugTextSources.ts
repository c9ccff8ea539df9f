import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { CMAPS_FOLDER, setCMapSource } from '../../core/pdfFonts/cmapSource';
import { WORDS_FILE } from '../../core/text/hyphens/wordList';
import { setWordSource } from '../../core/text/hyphens/wordSource';
import { cmapsIn } from './cmapsIn';

/** What text is read with, from the folder of the built pages: each file is read once it is needed. */
export function plugTextSources(pages: string) {
  setCMapSource(cmapsIn(join(pages, CMAPS_FOLDER)));
  const words = join(pages, WORDS_FILE);
  setWordSource(() => (existsSync(words) ? readFileSync(words) : null));
}
