// Counts the words of PDF files that are in our exports of them, against those that `pdftotext` finds.
//   npm run measure -- exportedWords FILE_OR_FOLDER… [--format text]… [--browser] [--all] [--keep FOLDER]
// Exports are made of the flattened copy, as in the program; with `--browser` all of them in a page, which then tells its
// pauses too.
// `--keep` leaves the exports in a folder, with all words that are missing in `words.json`.
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { DEFAULT_FLATTEN } from '../../src/core/flattening/flattenChoice';
import type { ExportFormat } from '../../test/exportPage/main';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { compareWords, ENDINGS, TEXTS, withRunningLinesOnce } from './exportedText';
import { exportHere, needsPage } from './exportHere';
import { exportInPage, startExportPage } from './exportInPage';
import { pdfFiles, plugTextSources } from './files';

const WORST = 10;
const TIME_LIMIT_MS = 60_000;

interface Count {
  /**
   * Those that `pdftotext` finds, without leader dots and bullets. The shares in the report are
   * taken of this number.
   */
  words: number;
  /** Not in our text, whatever its spaces. */
  missing: string[];
  /** In our text, but joined to others or broken. */
  joined: string[];
  seconds: number;
  /**
   * Of `pdftotext` on the same copy: measured once for a file and repeated with each of its
   * formats.
   */
  theirSeconds: number;
  /** Of the page, while it waits for the export. */
  pauseMs: number;
}

interface Result {
  name: string;
  counts: Partial<Record<ExportFormat, Count>>;
  failures: string[];
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    format: { type: 'string', multiple: true },
    browser: { type: 'boolean' },
    all: { type: 'boolean' },
    keep: { type: 'string' },
    one: { type: 'string' },
    page: { type: 'string' },
    endpoint: { type: 'string' },
  },
});
const formats = (options.format ?? Object.keys(TEXTS)) as ExportFormat[];

// The script has two roles. With `--one` it measures a single file, takes the password as its
// positional, and answers in JSON on the standard output, so nothing else may be printed on that
// path. Otherwise it hands the files to `eachAlone` with itself as the script, and reports.
if (options.one) process.stdout.write(JSON.stringify(await measure(options.one, positionals[0] ?? '')));
else await measureAll(pdfFiles(positionals));

async function measureAll(files: string[]) {
  // The children parse the same options, so whatever `measure` reads from them has to be passed on
  // here.
  const flags = formats.map(format => `--format=${format}`);
  if (options.browser) flags.push('--browser');
  if (options.keep) {
    mkdirSync(options.keep, { recursive: true });
    flags.push(`--keep=${options.keep}`);
  }
  // The browser is started once, before the files, and stopped after the last; the children only
  // get its address and endpoint. It isn't started when every chosen format can be written without
  // a page.
  const needsBrowser = options.browser || formats.some(needsPage);
  const served = needsBrowser ? await startExportPage() : undefined;
  if (served) flags.push(`--page=${served.page.address}`, `--endpoint=${served.page.endpoint}`);
  const failed = (file: string, error: unknown) => ({ name: basename(file), counts: {}, failures: [String(error)] });
  const results = await eachAlone<Result>(files, {
    script: import.meta.filename,
    flags,
    timeLimitMs: (formats.length + 2) * TIME_LIMIT_MS,
    failed,
  });
  await served?.stop();
  if (options.keep) writeFileSync(join(options.keep, 'words.json'), JSON.stringify(results));

  for (const format of formats) report(format, results);
  const failures = results.flatMap(({ name, failures }) => failures.map(failure => `${name}  ${failure}`));
  console.log(`\nFailed: ${failures.length}`);
  for (const failure of failures) console.log(`  ${failure.slice(0, 200)}`);
}

/**
 * `pdftotext` and the exports read the same built copy, so a difference between their words
 * doesn't come from the flattening.
 */
async function measure(file: string, password: string): Promise<Result> {
  plugTextSources();
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const copy = join(folder, 'copy.pdf');
  try {
    const { pages, build } = await openDocument([readFileSync(file)], password);
    const built = await build(pages, { security: null }, { isPrint: true, flatten: DEFAULT_FLATTEN });
    writeFileSync(copy, built.bytes);
    const start = performance.now();
    // The buffer holds 1 GiB, because Node stops a process whose output exceeds its much smaller
    // default.
    const limits = { timeout: TIME_LIMIT_MS, maxBuffer: 1 << 30, stdio: 'pipe' } as const;
    const theirs = execFileSync('pdftotext', [copy, '-'], limits).toString();
    const theirSeconds = (performance.now() - start) / 1000;

    const page = { address: options.page ?? '', endpoint: options.endpoint ?? '' };
    const counts: Result['counts'] = {};
    const failures: string[] = [];
    for (const format of formats) {
      // A format that fails is noted and the others still count. An error before this loop, such
      // as a wrong password, rejects for the whole file.
      try {
        const inPage = options.browser || needsPage(format);
        // The page is given the path of the copy, the writers its bytes.
        const { ms, pauseMs, bytes } = await (inPage
          ? exportInPage(copy, format, page, TIME_LIMIT_MS)
          : exportHere(built.bytes, format));
        if (options.keep) writeFileSync(join(options.keep, basename(file, '.pdf') + ENDINGS[format]), bytes);
        // Plain text is compared with every line of `pdftotext`. The other formats are compared
        // with running lines counted once, or each repeated header would seem missing.
        const wanted = format === 'text' ? theirs : withRunningLinesOnce(theirs);
        const compared = compareWords(wanted, TEXTS[format](bytes));
        counts[format] = { ...compared, seconds: ms / 1000, theirSeconds, pauseMs };
      } catch (error) {
        failures.push(`${format}: ${error}`);
      }
    }
    return { name: basename(file), counts, failures };
  } finally {
    rmSync(folder, { recursive: true });
  }
}

function report(format: ExportFormat, results: readonly Result[]) {
  // Files whose export failed have no count, so they weigh neither in the words nor in the shares;
  // they are listed under the failures.
  const measured = results.flatMap(({ name, counts }) => (counts[format] ? [{ name, ...counts[format] }] : []));
  const sum = (of: (count: Count) => number) => measured.reduce((total, count) => total + of(count), 0);
  const words = sum(count => count.words);
  // 5 missing of 2000 words give "0.25 %". With no words at all the divisor is 1, and the share 0.
  const share = (of: (count: Count) => string[]) =>
    `${((100 * sum(count => of(count).length)) / (words || 1)).toFixed(2)} %`;
  // Files without a fault are left out. Missing words weigh first, and joined ones only decide
  // between equals.
  const worst = measured
    .filter(({ missing, joined }) => missing.length + joined.length)
    .sort((a, b) => b.missing.length - a.missing.length || b.joined.length - a.joined.length);
  const rows = (options.all ? worst : worst.slice(0, WORST)).map(({ name, words, missing, joined }) => {
    // Up to six examples, the missing ones first, cut to 70 characters so that the table stays
    // narrow.
    const such = [...missing, ...joined].slice(0, 6).join(' ').slice(0, 70);
    return [name, { words, missing: missing.length, joined: joined.length, such }] as const;
  });
  console.log(`\n${format}`);
  console.table(Object.fromEntries(rows));
  console.log(`Files: ${measured.length}, words: ${words}
Missing: ${share(({ missing }) => missing)}; joined or broken: ${share(({ joined }) => joined)}
Time: ${sum(({ seconds }) => seconds).toFixed(1)} s, pdftotext ${sum(({ theirSeconds }) => theirSeconds).toFixed(1)} s
Longest pause of the page: ${Math.max(0, ...measured.map(({ pauseMs }) => pauseMs)).toFixed()} ms`);
}
