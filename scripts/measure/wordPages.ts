// Whether a letter in Word is still that letter: exports files to Word, has LibreOffice print the result, and tells how
// many words stand elsewhere than in the original.
//   npm run measure -- wordPages FILE_OR_FOLDER… [--format rtf] [--points 12] [--verbose] [--keep FOLDER]
// Documents of LibreOffice (.fodt) are printed first. `--keep` leaves the Word files and their prints in a folder.
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, extname, join } from 'node:path';
import { parseArgs } from 'node:util';
import { DEFAULT_FLATTEN } from '../../src/core/flattening/flattenChoice';
import type { ExportFormat } from '../../test/exportPage/main';
import { openDocument } from '../../test/openDocument';
import { compareWords } from './editing/compareWords';
import { printOffice } from './editing/makePairs';
import { exportInPage, startExportPage } from './exportInPage';
import { plugTextSources } from './files';

const TIME_LIMIT_MS = 60_000;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    /** A line's height. */
    points: { type: 'string', default: '12' },
    format: { type: 'string', default: 'wordPictures' },
    verbose: { type: 'boolean', short: 'v', default: false },
    keep: { type: 'string' },
  },
});

const scratch = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
const profile = join(scratch, 'profile');
const folder = values.keep ?? join(scratch, 'word');
mkdirSync(folder, { recursive: true });
const format = values.format as ExportFormat;
const nameOf = (file: string) => basename(file, extname(file));
const exportOf = (file: string) => join(folder, `${nameOf(file)}.${format === 'wordPictures' ? 'docx' : format}`);

const given = positionals.flatMap(path =>
  statSync(path).isDirectory()
    ? readdirSync(path)
        .filter(name => /\.(?:pdf|fodt)$/i.test(name))
        .map(name => join(path, name))
    : [path],
);
const documents = given.filter(file => /\.fodt$/i.test(file));
printOffice(documents, scratch, profile);
const originals = given.map(file => (documents.includes(file) ? join(scratch, `${nameOf(file)}.pdf`) : file));

plugTextSources();
const served = await startExportPage();
const written: string[] = [];
for (const file of originals) {
  const copy = join(scratch, 'copy.pdf');
  try {
    const { pages, build } = await openDocument([readFileSync(file)], '');
    writeFileSync(copy, (await build(pages, { security: null }, { isPrint: true, flatten: DEFAULT_FLATTEN })).bytes);
    const { bytes } = await exportInPage(copy, format, served.page, TIME_LIMIT_MS);
    writeFileSync(exportOf(file), bytes);
    written.push(file);
  } catch (error) {
    console.log(`${nameOf(file)}: ${error}`);
  }
}
await served.stop();

const wordFiles = written.map(exportOf);
printOffice(wordFiles, folder, profile);
const comparing = { tolerance: Number(values.points), isLong: values.verbose };
for (const file of written) {
  const differences = compareWords(join(folder, `${nameOf(file)}.pdf`), file, comparing);
  console.log(`${nameOf(file)}: ${differences.join('\n  ') || 'as it was'}`);
}
rmSync(scratch, { recursive: true });
