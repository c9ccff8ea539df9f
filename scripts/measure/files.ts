import { execFileSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { setCMapSource } from '../../src/core/pdfFonts/cmapSource';
import { cmapsIn } from '../../src/main/text/cmapsIn';

/** From `dist/measure`, where the measures run. */
export const ENGINE_FOLDER = join(import.meta.dirname, '../../node_modules/pdfjs-dist');

export const plugEngineCMaps = () => setCMapSource(cmapsIn(join(ENGINE_FOLDER, 'cmaps')));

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
