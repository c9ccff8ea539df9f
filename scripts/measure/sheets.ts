// Lays each page on a sheet of its own size, and lets poppler compare the sheets with a print of the file.
//   npm run measure -- sheets FILE_OR_FOLDER… [--pages 5] [--password NAME.pdf=PASSWORD]… [--keep FOLDER]
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { openPdf } from '../../src/core/pdf/openPdf';
import { savePdf } from '../../src/core/pdf/savePdf';
import { asTheyAre } from '../../src/core/printing/asTheyAre';
import { preparePages, preparePrint } from '../../src/core/printing/preparePrint';
import { writeFaces } from '../../src/core/printing/writeFaces';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugTextSources } from './files';
import { MAX_STRAY, type PagePicture, pagePictures, strayPart } from './pagePictures';

/**
 * The limit for one step. `compare` calls `printed` twice, and each call has two steps under this
 * limit, which is why a whole file gets four times as much.
 */
const TIME_LIMIT_MS = 40_000;

interface Result {
  name: string;
  failure?: string;
  /** Poppler can't print it, so there is nothing to compare. */
  unread?: boolean;
  /** For each page: the part of its pixels that have no like at or beside their place. */
  stray: number[];
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    password: { type: 'string', multiple: true },
    pages: { type: 'string', default: '5' },
    keep: { type: 'string' },
    one: { type: 'string' },
  },
});

// With `one` the script compares that single file, whose password is the first positional, and
// prints the result as JSON. The temporary folder goes even when the comparison throws.
if (options.one) {
  const folder = options.keep ?? mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  try {
    process.stdout.write(JSON.stringify(await compare(options.one, folder, positionals[0] ?? '')));
  } finally {
    if (!options.keep) rmSync(folder, { recursive: true });
  }
} else {
  const results = await eachAlone<Result>(pdfFiles(positionals), {
    script: import.meta.filename,
    flags: ['--pages', options.pages, ...(options.keep ? ['--keep', options.keep] : [])],
    passwords: options.password,
    timeLimitMs: 4 * TIME_LIMIT_MS,
    // A failed file has no pages in `stray`, and `report` keeps it out of the files compared.
    failed: (file, error) => ({ name: basename(file), failure: String(error).slice(0, 300), stray: [] }),
  });
  report(results);
}

/**
 * Poppler prints both the original and our sheets, so what its printing changes by itself happens
 * on both sides and doesn't count as a difference.
 */
async function compare(file: string, folder: string, password: string): Promise<Result> {
  const name = basename(file);
  const [sheets, theirs, ours] = ['sheets', 'theirs', 'ours'].map(kind => join(folder, `${name}.${kind}.pdf`)) as [
    string,
    string,
    string,
  ];
  let expected: PagePicture[];
  try {
    // Only this first print may fail quietly, whether by an error or by the time limit. An error
    // in our own work or in the print of our sheets is not caught here, as it has to show up as a
    // failure.
    expected = printed(file, theirs, password);
  } catch {
    return { name, unread: true, stray: [] };
  }
  plugTextSources();
  const doc = await openPdf(readFileSync(file), password);
  const parts = { comments: true, fieldsOnly: false };
  await preparePrint(doc, parts);
  await preparePages(doc, doc.getPages(), parts);
  // Takes as many pages as `printed` does with `-l`, so that both prints have the same length; a
  // shorter document simply gives fewer.
  const faces = asTheyAre(doc.getPages().slice(0, Number(options.pages)));
  writeFileSync(sheets, await savePdf(await writeFaces(doc, faces)));
  const found = printed(sheets, ours);
  // Pages are paired by index, with the original's print deciding how many are compared.
  return { name, stray: expected.map((picture, page) => strayPart(picture, found[page])) };
}

/** The pages of a print, at 50 dpi. */
function printed(file: string, print: string, password = '') {
  // The password is offered both as the user's and as the owner's, since it isn't known which of
  // them it is.
  const limits = { timeout: TIME_LIMIT_MS, maxBuffer: 1 << 30, stdio: 'pipe' } as const;
  const passwords = password ? ['-upw', password, '-opw', password] : [];
  execFileSync('pdftocairo', ['-pdf', '-l', options.pages, ...passwords, file, print], limits);
  return pagePictures(print, { dpi: 50, timeLimitMs: TIME_LIMIT_MS });
}

function report(results: Result[]) {
  const list = (title: string, lines: string[]) =>
    lines.length && console.log(`\n${title}: ${lines.length}\n${lines.join('\n')}`);
  // One page above the limit is enough to make the whole file count as different.
  const isOther = ({ stray }: Result) => stray.some(part => part > MAX_STRAY);
  list(
    'Not printed',
    results.flatMap(({ name, failure }) => (failure ? `  ${name}  ${failure}` : [])),
  );
  list(
    'Unreadable for poppler',
    results.flatMap(({ name, unread }) => (unread ? `  ${name}` : [])),
  );
  list(
    'Other pictures (page: part of the pixels)',
    results.filter(isOther).map(({ name, stray }) => {
      // Pages are numbered from 1 for the reader: a part of 0.01234 at index 2 becomes "3: 0.0123"
      // if it is over the limit.
      const pages = stray.flatMap((part, page) => (part > MAX_STRAY ? `${page + 1}: ${part.toFixed(4)}` : []));
      return `  ${name}  ${pages.join(', ')}`;
    }),
  );
  // Files that failed or that poppler can't print count neither as good nor as compared.
  const compared = results.filter(({ failure, unread }) => !failure && !unread);
  console.log(
    `\n${compared.filter(result => !isOther(result)).length} of ${compared.length} files look as they should`,
  );
  // Different pictures alone leave the exit code at 0.
  if (results.some(({ failure }) => failure)) process.exitCode = 1;
}
