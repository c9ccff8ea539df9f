// Times the reading of all pages, from the file to the blocks, beside `pdftotext` and the rendering engine.
//   npm run measure -- textSpeed FILE_OR_FOLDER…
// Debian's r-doc-pdf and gnuplot-doc bring long documents.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { devNull } from 'node:os';
import { basename } from 'node:path';
import { openPdf } from '../../src/core/pdf/openPdf';
import { textBlocks } from '../../src/core/text/lines/textBlocks';
import { readPageText } from '../../src/core/text/readPageText';
import { pdfFiles, plugTextSources } from './files';
import { ENGINE_DATA, loadEngine } from './loadEngine';

const ROUNDS = 3;
const MAX_RATIO_TO_POPPLER = 4;

/** Each loads its code, then gives the work that is timed; that gives the number of pages. */
const READERS = {
  async ours(bytes: Uint8Array) {
    plugTextSources();
    return async () => {
      const pages = (await openPdf(bytes)).getPages();
      for (const page of pages) textBlocks(readPageText(page));
      return pages.length;
    };
  },
  async engine(bytes: Uint8Array) {
    const { getDocument } = await loadEngine();
    return async () => {
      const doc = await getDocument({ data: bytes, verbosity: 0, ...ENGINE_DATA }).promise;
      for (let number = 1; number <= doc.numPages; number++) await (await doc.getPage(number)).getTextContent();
      return doc.numPages;
    };
  },
};

const [first, ...others] = process.argv.slice(2);
if (first === '--one') {
  const [reader, file = ''] = others as [keyof typeof READERS, string];
  const work = await READERS[reader](new Uint8Array(readFileSync(file)));
  const start = performance.now();
  const pages = await work();
  console.log(
    JSON.stringify({ pages, ms: performance.now() - start, megabytes: process.resourceUsage().maxRSS / 1024 }),
  );
} else compare(pdfFiles(process.argv.slice(2)));

function compare(files: string[]) {
  const rows = files.map(file => {
    const rounds = Array.from({ length: ROUNDS }, () => ({
      ours: timeAlone('ours', file),
      engine: timeAlone('engine', file),
      poppler: timePoppler(file),
    }));
    const middle = (reader: 'ours' | 'engine' | 'poppler') =>
      rounds.map(round => round[reader].ms).sort((a, b) => a - b)[ROUNDS >> 1] ?? 0;
    const [ours, engine, poppler] = [middle('ours'), middle('engine'), middle('poppler')];
    if (ours > MAX_RATIO_TO_POPPLER * poppler || ours > engine) process.exitCode = 1;
    return {
      file: basename(file),
      pages: rounds[0]?.ours.pages,
      'ours, ms': Math.round(ours),
      'ours, MB': Math.round(rounds[0]?.ours.megabytes ?? 0),
      'pdftotext, ms': Math.round(poppler),
      'engine, ms': Math.round(engine),
      'to pdftotext': Number((ours / poppler).toFixed(2)),
      'to engine': Number((ours / engine).toFixed(2)),
    };
  });
  console.table(rows);
}

/** In a new process, so that no reader finds its code warmed up or its heap filled. */
function timeAlone(reader: keyof typeof READERS, file: string): { pages: number; ms: number; megabytes: number } {
  const output = execFileSync(process.execPath, [import.meta.filename, '--one', reader, file], { encoding: 'utf8' });
  return JSON.parse(output.trim().split('\n').at(-1) ?? '');
}

function timePoppler(file: string) {
  const start = performance.now();
  execFileSync('pdftotext', ['-q', file, devNull]);
  return { ms: performance.now() - start };
}
