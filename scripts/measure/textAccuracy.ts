// Compares the words that we read, and their boxes, with those of `pdftotext`, file by file.
//   npm run measure -- textAccuracy FILE_OR_FOLDER… [--password NAME.pdf=PASSWORD]… [--all]
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { parseArgs } from 'node:util';
import { openPdf } from '../../src/core/pdf/openPdf';
import type { PDFPage } from '../../src/core/pdf/pdflib';
import { textBlocks } from '../../src/core/text/lines/textBlocks';
import { salvagePageText } from '../../src/core/text/readPageText';
import { compareWords, withCodes } from './compareWords';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugTextSources } from './files';
import { popplerWords, TIME_LIMIT_MS } from './popplerWords';

/**
 * At most a twentieth of a file's words may be missing: of 100 words, 5 missing pass and 6 put the
 * file on a list. This share doesn't touch the exit code.
 */
const WANTED_SHARE = 0.95;

interface Result {
  name: string;
  /** Why the file could not be opened. */
  refused?: string;
  /** Why an opened file could not be read. */
  failure?: string;
  /**
   * Opening, reading and making the blocks; the comparison with `pdftotext` is not counted.
   */
  ms: number;
  megabytes: number;
  doubts: string[];
  /** Null when `pdftotext` can't read the file. */
  words: number | null;
  missing: string[];
  /** How many are missing still when glyphs without a meaning are compared by their codes. */
  missingWithCodes: number;
  /** Of the words found: how many have their box within a point, and how many at least along their line. */
  placed: number;
  placedAlong: number;
}

/**
 * `one` names a single file to measure in this process; the first positional is then its password,
 * not a file.
 */
const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { password: { type: 'string', multiple: true }, all: { type: 'boolean' }, one: { type: 'string' } },
});

// `report` runs from here, so `WANTED_SHARE` must stand above this line; the functions below are
// hoisted.
if (options.one) process.stdout.write(JSON.stringify(await measure(options.one, positionals[0] ?? '')));
else report(await measureAll(pdfFiles(positionals)));

function unread(file: string): Result {
  return {
    name: basename(file),
    ms: 0,
    megabytes: 0,
    doubts: [],
    words: null,
    missing: [],
    missingWithCodes: 0,
    placed: 0,
    placedAlong: 0,
  };
}

/**
 * A file that can't be opened doesn't end the work: `pages` stays empty and `pdftotext` is still
 * asked, so that the report can tell whether it fared better.
 */
async function measure(file: string, password: string): Promise<Result> {
  plugTextSources();
  const result = unread(file);
  const start = performance.now();
  let pages: PDFPage[] = [];
  try {
    pages = (await openPdf(readFileSync(file), password)).getPages();
  } catch (error) {
    result.refused = String(error);
  }
  // The blocks themselves are dropped, but making them counts in the time, and the doubts are
  // copied after that step.
  const doubts = pages.flatMap(page => {
    const text = salvagePageText(page);
    textBlocks(text);
    return [...text.doubts];
  });
  // Taken before `pdftotext` and the comparison run, so that neither adds to the time or the peak
  // memory. `maxRSS` is in kilobytes.
  Object.assign(result, {
    ms: performance.now() - start,
    megabytes: process.resourceUsage().maxRSS / 1024,
    doubts: [...new Set(doubts)],
  });

  const reference = popplerWords(file, password);
  if (!reference) return result;
  // Pages are paired by their index; where we have none, `compareWords` gets undefined for the
  // page and its text. Each page is compared twice, the second time with `withCodes`.
  const compared = reference.map((words, index) => {
    const page = pages[index];
    const text = page && salvagePageText(page);
    return { ...compareWords(words, page, text), withCodes: compareWords(words, page, text, withCodes) };
  });
  // One pair per word found, along and across its line. A word off by [0.4, 3] counts in
  // `placedAlong` but not in `placed`, so `placed` is never the larger.
  const offsets = compared.flatMap(page => page.offsets);
  return {
    ...result,
    words: compared.reduce((sum, page) => sum + page.words, 0),
    missing: compared.flatMap(page => page.missing),
    missingWithCodes: compared.reduce((sum, page) => sum + page.withCodes.missing.length, 0),
    placed: offsets.filter(([along, across]) => along <= 1 && across <= 1).length,
    placedAlong: offsets.filter(([along]) => along <= 1).length,
  };
}

function measureAll(files: string[]) {
  const failed = (file: string, error: unknown) => ({ ...unread(file), failure: String(error) });
  // Far above the limit that `report` applies, so that a file that is merely slow can still end
  // and be listed with its time.
  const timeLimitMs = 6 * TIME_LIMIT_MS;
  return eachAlone<Result>(files, { script: import.meta.filename, passwords: options.password, timeLimitMs, failed });
}

function report(results: Result[]) {
  const found = (result: Result) => (result.words ?? 0) - result.missing.length;
  const sum = (of: (result: Result) => number) => results.reduce((total, result) => total + of(result), 0);
  const percent = (part: number, whole: number) => `${((100 * part) / whole).toFixed(2)} %`;
  const most = (key: 'ms' | 'megabytes') => results.reduce((a, b) => (b[key] > a[key] ? b : a));
  function list(title: string, chosen: Result[], describe: (result: Result) => string) {
    console.log(`\n${title}: ${chosen.length}`);
    for (const result of chosen) console.log(`  ${result.name}  ${describe(result)}`);
  }

  // A refused file is not a failure here: it gets its own list and leaves the exit code alone.
  const failed = results.filter(result => result.failure || result.ms > TIME_LIMIT_MS);
  list('Failed or too slow', failed, result => result.failure ?? `${result.ms.toFixed()} ms`);
  list(
    'Not opened',
    results.filter(result => result.refused),
    result => `${result.refused}${result.words === null ? ' (nor by pdftotext)' : ''}`,
  );
  // Without words the limit is 0, and 0 missing is not more than 0, so a file that `pdftotext`
  // can't read is never short.
  const isShort = (missing: number, words: number | null) => missing > (1 - WANTED_SHARE) * (words ?? 0);
  const short = results.filter(result => isShort(result.missing.length, result.words));
  const shortfall = (result: Result) =>
    `${found(result)} of ${result.words}; missing: ${result.missing.slice(0, 6).join(' ').slice(0, 80)}`;
  // This list and the next split `short` in two. Of 100 words with 8 missing, a file stands here
  // if 6 or more are still missing with codes, and in the next list if 5 or fewer are.
  list(
    `Less than ${100 * WANTED_SHARE} % of the words`,
    short.filter(result => isShort(result.missingWithCodes, result.words)),
    shortfall,
  );
  list(
    'Less too, but only because pdftotext prints the codes of glyphs without a meaning as if they were letters',
    short.filter(result => !isShort(result.missingWithCodes, result.words)),
    shortfall,
  );
  list(
    'Read with doubts',
    results.filter(result => result.doubts.length > 0),
    result => result.doubts.join(', '),
  );
  if (options.all) {
    list(
      'With words',
      results.filter(result => result.words),
      result => `${result.words} words, ${found(result)} found, ${result.placed} placed, ${result.placedAlong} along`,
    );
  }

  const [words, allFound] = [sum(result => result.words ?? 0), sum(found)];
  const [placed, placedAlong] = [sum(result => result.placed), sum(result => result.placedAlong)];
  // Files without a found word are left out, since their 0 placed of 0 found would pass as all in
  // place.
  const withWords = results.filter(result => found(result) > 0);
  console.log(`
Files: ${results.length}; read by pdftotext: ${sum(result => Number(result.words !== null))}
Words found: ${allFound} of ${words} (${percent(allFound, words)})
Of these within 1 point: ${percent(placed, allFound)}, along their line ${percent(placedAlong, allFound)}
Files in which all are within 1 point: ${withWords.filter(result => result.placed === found(result)).length} of ${withWords.length}
Longest: ${most('ms').ms.toFixed()} ms (${most('ms').name})
Most memory: ${most('megabytes').megabytes.toFixed()} MB (${most('megabytes').name})`);
  // Setting the code instead of calling `process.exit` lets pending output be written first.
  if (failed.length > 0) process.exitCode = 1;
}
