// Builds each file plain and with tags, lets qpdf and poppler compare the two, and reads the tags.
//   npm run measure -- taggedFiles FILE_OR_FOLDER… [--layout] [--password NAME.pdf=PASSWORD]… [--keep FOLDER]
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { readTagTree } from '../../src/core/accessibility/tags/readTagTree';
import { openPdf } from '../../src/core/pdf/openPdf';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { pdfFiles } from './files';
import { complaints, digest, poppler } from './otherReaders';
import { type TagCounts, taggingFaults } from './taggingFaults';

const TIME_LIMIT_MS = 400_000;
const MAX_EXAMPLES = 3;
/**
 * For one run of pdftoppm, whose output is held in memory as a whole.
 */
const PAGES_AT_ONCE = 200;
/** In bytes: dates and identifiers are packed, and change with each save. */
const SIZE_TOLERANCE = 60;

/**
 * Goes from one process to another as JSON, so it has to consist of plain values. `counts` is
 * there only if the tags could be read; otherwise `refused` or `failure` says why not.
 */
interface Result {
  name: string;
  refused?: string;
  failure?: string;
  counts?: TagCounts;
  /** By kind: how often, and where first. */
  faults: Record<string, string[]>;
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    layout: { type: 'boolean', default: false },
    password: { type: 'string', multiple: true },
    keep: { type: 'string' },
    one: { type: 'string' },
  },
});

// The script has two roles. With `--one` it checks that file in this process, takes the password
// from the first positional argument and writes the result as JSON. Otherwise it hands itself to
// `eachAlone` as the script to run, and reports on all results together.
if (options.one) {
  const folder = options.keep ?? mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const result = await check(options.one, folder, positionals[0] ?? '');
  // A folder given with `--keep` belongs to the caller and stays.
  if (!options.keep) rmSync(folder, { recursive: true });
  process.stdout.write(JSON.stringify(result));
} else {
  const results = await eachAlone<Result>(pdfFiles(positionals), {
    script: import.meta.filename,
    flags: [...(options.layout ? ['--layout'] : []), ...(options.keep ? ['--keep', options.keep] : [])],
    passwords: options.password,
    timeLimitMs: TIME_LIMIT_MS,
    // A file whose run fails still gets a result, so the report names it and counts it among all
    // files.
    failed: (file, error) => ({ name: basename(file), failure: String(error), faults: {} }),
  });
  report(results);
}

/**
 * Saves the file without and with tags, then looks for differences that the tags have caused: in
 * what qpdf says, in text and pictures, and after saving once more. The faults are added to those
 * that `taggingFaults` has found in the tags themselves.
 */
async function check(file: string, folder: string, password: string): Promise<Result> {
  const name = basename(file);
  const [plain, tagged] = ['plain', 'tagged'].map(kind => join(folder, `${kind}-${name}`)) as [string, string];
  try {
    const { build } = await openDocument([readFileSync(file)], password);
    // `wx` refuses to write over a file. In a kept folder, a second file of the same name is
    // therefore listed as refused and doesn't replace the first.
    writeFileSync(plain, (await build(undefined, { tagging: false })).bytes, { flag: 'wx' });
    writeFileSync(tagged, (await build(undefined, { tagging: true, tagLayout: options.layout })).bytes, { flag: 'wx' });
  } catch (error) {
    return { name, refused: String(error), faults: {} };
  }
  const first = readFileSync(tagged);
  const doc = await openPdf(first, password);
  const { counts, faults } = taggingFaults(doc);

  // What qpdf says of the plain copy as well doesn't come from the tags.
  const known = new Set(complaints(plain, password));
  const added = complaints(tagged, password).filter(complaint => !known.has(complaint));
  if (added.length) faults['complaint of qpdf'] = added;

  const readers = {
    // pdftotext ends each page with a form feed, so `a\fb\f` splits into a, b and an empty rest,
    // which is dropped.
    text: (pdf: string) => poppler('pdftotext', password, pdf, '-')?.split('\f').slice(0, -1).map(digest),
    picture: (pdf: string) => pictures(pdf, counts.pages, password),
  };
  // Pages are compared by their digests. If poppler already fails on the plain copy, the fault
  // says so, since the tags aren't the cause.
  for (const [subject, read] of Object.entries(readers)) {
    const [before, after] = [plain, tagged].map(read);
    if (!before) faults[`${subject}: poppler fails or takes too long, with and without tags`] = [''];
    else if (!after) faults[`${subject}: poppler fails or takes too long with tags`] = [''];
    else if (before.join() !== after.join())
      faults[`other ${subject}`] = before.flatMap((page, index) => (page === after[index] ? [] : `p. ${index + 1}`));
  }

  // Saved again without any option, the tags have to survive as they are. A file may shrink as
  // well as grow: 40 bytes either way pass, 75 don't.
  const { bytes } = await (await openDocument([first], password)).build();
  const growth = bytes.length - first.length;
  if (Math.abs(growth) > SIZE_TOLERANCE) faults['another size when saved again'] = [`${growth} bytes`];
  const treeOf = (read: typeof doc) => JSON.stringify(readTagTree(read).kids);
  if (treeOf(doc) !== treeOf(await openPdf(bytes, password))) faults['another tree when saved again'] = [''];
  return { name, counts, faults };
}

/**
 * For 450 pages it asks for 1 to 200, 201 to 400 and 401 to 600. If one range fails, the whole
 * file counts as failed, because a shorter list would look like changed pages.
 */
function pictures(pdf: string, pages: number, password: string) {
  const found: string[] = [];
  for (let first = 1; first <= pages; first += PAGES_AT_ONCE) {
    const range = ['-f', `${first}`, '-l', `${first + PAGES_AT_ONCE - 1}`];
    const drawn = poppler('pdftoppm', password, '-r', '30', ...range, pdf);
    if (drawn === undefined) return undefined;
    // The pictures come one after another in a single output. Splitting in front of each header,
    // without consuming it, gives one digest per page.
    found.push(...drawn.split(/(?=P6\n\d+ \d+\n255\n)/).map(digest));
  }
  return found;
}

function report(results: Result[]) {
  function list(title: string, lines: string[]) {
    if (lines.length) console.log(`\n${title}: ${lines.length}\n${lines.join('\n')}`);
  }
  const told = (key: 'failure' | 'refused') =>
    results.flatMap(result => (result[key] ? `  ${result.name}  ${result[key]}` : []));
  list('Failed', told('failure'));
  list('Refused', told('refused'));
  const kinds = [...new Set(results.flatMap(({ faults }) => Object.keys(faults)))].sort();
  // Lists the files of each kind at once and returns its row for the table further down.
  const rows = kinds.map(kind => {
    const found = results.flatMap(({ name, faults }) => (faults[kind] ? [{ name, places: faults[kind] }] : []));
    list(
      kind,
      found.map(({ name, places }) => `  ${name}  ${places.length}: ${places.slice(0, MAX_EXAMPLES).join('; ')}`),
    );
    // Two files with 3 and 5 places give 2 files and 8 places.
    return [kind, { files: found.length, places: found.reduce((sum, { places }) => sum + places.length, 0) }];
  });
  // Refused and failed files have no counts and don't enter the sums.
  const counts = results.flatMap(result => result.counts ?? []);
  const sum = (key: keyof TagCounts) => counts.reduce((total, count) => total + count[key], 0);
  console.log(`\n${counts.length} of ${results.length} files tagged`);
  console.table({
    pages: sum('pages'),
    marks: sum('marks'),
    paragraphs: sum('paragraphs'),
    headings: sum('headings'),
    figures: sum('figures'),
  });
  if (rows.length) console.table(Object.fromEntries(rows));
  // Only failures change the exit code; refused files and faults are just reported. Setting the
  // code, rather than exiting, lets the output finish.
  if (told('failure').length) process.exitCode = 1;
}
