// Opens each file, builds it unchanged, and lets qpdf and poppler compare the two.
//   npm run measure -- roundTrip FILE_OR_FOLDER… [--password NAME.pdf=PASSWORD]… [--keep FOLDER] [--made FOLDER]
// With "made" nothing is built: that folder has files of the same names, which a batch has left there.
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { inventory, qpdf, TIME_LIMIT_MS } from '../../test/inventory';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { pdfFiles } from './files';
import { complaints, digest, poppler } from './otherReaders';

/**
 * One file's outcome, which the process that measured it prints as JSON and the reporting one
 * reads. `refused` means that there is no copy to compare, which is no error; a `failure` sets the
 * exit code to 1.
 */
interface Result {
  name: string;
  failure?: string;
  refused?: string;
  /** What the other programs could not read of the original. */
  unread: string[];
  signaturesRemoved: number;
  /** By subject. */
  counts: Record<string, { before: number; after: number; difference?: string }>;
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    password: { type: 'string', multiple: true },
    keep: { type: 'string' },
    made: { type: 'string' },
    one: { type: 'string' },
  },
});

/**
 * Makes a new object at each call, because `roundTrip` pushes to `unread` and fills `counts` in
 * place.
 */
const blank = (file: string): Result => ({ name: basename(file), unread: [], signaturesRemoved: 0, counts: {} });

// With `one` the script measures that single file and takes its password from the first
// positional. Standard output then carries nothing but the JSON of the result.
if (options.one) {
  // Only a temporary folder is removed afterwards. The folders of `made` and `keep` belong to the
  // user and stay.
  const folder = options.made ?? options.keep ?? mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const result = await roundTrip(options.one, join(folder, basename(options.one)), positionals[0] ?? '');
  if (!options.made && !options.keep) rmSync(folder, { recursive: true });
  process.stdout.write(JSON.stringify(result));
} else {
  const results = await eachAlone<Result>(pdfFiles(positionals), {
    script: import.meta.filename,
    flags: [...(options.keep ? ['--keep', options.keep] : []), ...(options.made ? ['--made', options.made] : [])],
    passwords: options.password,
    timeLimitMs: 6 * TIME_LIMIT_MS,
    failed: (file, error) => ({ ...blank(file), failure: String(error) }),
  });
  report(results);
}

/**
 * Throws if the file can't be opened, built or written, and `roundTrip` turns that into `refused`.
 * With `keep`, a second input of the same base name is therefore refused too, since its copy would
 * need the same path.
 */
async function build(file: string, built: string, password: string) {
  const { bytes, signaturesRemoved } = await (await openDocument([readFileSync(file)], password)).build();
  // Never over a file that is there: the folder to keep them in may be the wrong one.
  writeFileSync(built, bytes, { flag: 'wx' });
  return signaturesRemoved;
}

async function roundTrip(file: string, built: string, password: string): Promise<Result> {
  const result = blank(file);
  const before = inventory(file, password);
  // A file that qpdf can't read is still built. It then skips the comparisons of qpdf below and
  // has only those of poppler.
  if (!before) result.unread.push('qpdf');
  if (options.made && !existsSync(built)) return { ...result, refused: 'not made' };
  try {
    if (!options.made) result.signaturesRemoved = await build(file, built, password);
  } catch (error) {
    return { ...result, refused: String(error) };
  }

  function compare(subject: string, old: readonly string[], now: readonly string[]) {
    // Searches the longer list, so that lines missing or added at the end count as well: with
    // three old lines and the first two of them now, the third is compared with undefined and
    // reported as "no. 3".
    const at = (old.length > now.length ? old : now).findIndex((_, index) => old[index] !== now[index]);
    const [was = '', is = ''] = [old[at], now[at]];
    // Starts the excerpt 40 characters before the first one that differs, but not before the
    // line's start. A difference at index 100 shows the characters from 60 to 169. If the old line
    // is merely the beginning of the new one, the search gives -1 and the excerpt starts at 0.
    const from = Math.max(0, [...was].findIndex((character, index) => character !== is[index]) - 40);
    const difference =
      at < 0 ? undefined : `no. ${at + 1}: ${JSON.stringify([was, is].map(line => line.slice(from, from + 110)))}`;
    result.counts[subject] = { before: old.length, after: now.length, difference };
  }

  const after = inventory(built, password);
  // Poppler isn't asked any more in this case; the failure alone is reported.
  if (before && !after) return { ...result, failure: 'qpdf cannot read what was built' };
  if (before && after) {
    for (const [subject, lines] of Object.entries(before))
      compare(subject, lines, after[subject as keyof typeof after]);
    // Gives one text for an encrypted file and an empty list for another, so that protection lost
    // or gained shows as a count of 1 against 0.
    const protection = (pdf: string) =>
      [qpdf(`--password=${password}`, '--show-encryption', pdf).stdout].filter(text => !text.includes('not encrypted'));
    compare('protection', protection(file), protection(built));
    // Complaints that the original causes too are not held against the copy. What remains is
    // compared with an empty list, so a single new complaint is already a difference.
    const known = new Set(complaints(file, password));
    compare(
      'new complaints of qpdf',
      [],
      complaints(built, password).filter(complaint => !known.has(complaint)),
    );
  }

  // pdftotext ends each page with a form feed, so "a\fb\f" splits into "a", "b" and an empty rest,
  // which is cut off. The pictures arrive one after the other in a single stream; the lookahead
  // splits before each header and leaves it with its picture.
  const readers = {
    'pages of text': (pdf: string) => poppler('pdftotext', password, pdf, '-')?.split('\f').slice(0, -1),
    'pages at 50 dpi': (pdf: string) => poppler('pdftoppm', password, '-r', '50', pdf)?.split(/(?=P6\n\d+ \d+\n255\n)/),
  };
  for (const [subject, read] of Object.entries(readers)) {
    const old = read(file);
    // Digests stand for the pages, so a difference tells which page changed but not how. If the
    // copy can't be read, its list is empty and the first page counts as different.
    if (old) compare(subject, old.map(digest), (read(built) ?? []).map(digest));
    else result.unread.push(subject);
  }
  return result;
}

function report(results: Result[]) {
  const subjects = [...new Set(results.flatMap(result => Object.keys(result.counts)))];
  const rows = subjects.map(subject => {
    // Files that were refused or failed early have no counts for a subject, and drop out here.
    const counts = results.flatMap(result => result.counts[subject] ?? []);
    const sum = (key: 'before' | 'after') => counts.reduce((total, count) => total + count[key], 0);
    // `files` counts those that had something of the subject before. A file can differ without
    // being among them, as with new complaints, whose old list is empty.
    const [files, differing] = [counts.filter(count => count.before), counts.filter(count => count.difference)];
    return [
      subject,
      { files: files.length, before: sum('before'), after: sum('after'), 'files that differ': differing.length },
    ];
  });
  function list(title: string, describe: (result: Result) => string | false | undefined) {
    const lines = results.flatMap(result => (describe(result) ? `  ${result.name}  ${describe(result)}` : []));
    if (lines.length) console.log(`\n${title}: ${lines.length}\n${lines.join('\n')}`);
  }
  list('Failed', result => result.failure);
  // A refused file has returned before poppler was asked, so `unread` can hold nothing but qpdf
  // here.
  list(
    'Refused',
    ({ refused, unread }) => refused && `${refused}${unread.length ? ' (qpdf cannot read it either)' : ''}`,
  );
  list('Built, but the original is not read by', ({ refused, unread }) => !refused && unread.join(', '));
  list(
    'Signatures emptied, as in every rewritten file',
    ({ signaturesRemoved }) => signaturesRemoved > 0 && `${signaturesRemoved}`,
  );
  // Changed signatures get no list of their own, but their row stays in the table.
  for (const subject of subjects.filter(subject => subject !== 'signatures')) {
    list(`Other ${subject}`, result => result.counts[subject]?.difference);
  }
  console.log(
    `\n${results.filter(result => !result.refused && !result.failure).length} of ${results.length} files built`,
  );
  console.table(Object.fromEntries(rows));
  // Neither refusals nor differences change the exit code. Setting it, instead of exiting at once,
  // lets the output be written to its end.
  if (results.some(result => result.failure)) process.exitCode = 1;
}
