import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { setCMapSource } from '../../src/core/pdfFonts/cmapSource';
import { setWordSource } from '../../src/core/text/hyphens/wordSource';
import { cmapsIn } from '../../src/main/text/cmapsIn';
import { wordListFile } from '../wordList';

/** From `dist/measure`, where the measures run. */
export const ENGINE_FOLDER = join(import.meta.dirname, '../../node_modules/pdfjs-dist');

/** What text is read with, as the program plugs it. */
export function plugTextSources() {
  setCMapSource(cmapsIn(join(ENGINE_FOLDER, 'cmaps')));
  setWordSource(() => readFileSync(wordListFile(join(import.meta.dirname, '../..'))));
}

export const browserPath = () =>
  process.env.OSTREL_BROWSER || execFileSync('which', ['chromium'], { encoding: 'utf8' }).trim();

/** The files named, and the PDF files of the folders named. */
export const pdfFiles = (paths: string[]) =>
  paths.flatMap(path =>
    statSync(path).isDirectory()
      ? readdirSync(path)
          .filter(name => /\.pdf$/i.test(name))
          .map(name => join(path, name))
      : [path],
  );
