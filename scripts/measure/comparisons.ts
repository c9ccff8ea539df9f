// Compares each file with what the program makes of it when it saves it unchanged: no difference is to be found. Beside it,
// `comparepdf` compares the same two files.
//   npm run measure -- comparisons FILE_OR_FOLDER… [--password NAME.pdf=PASSWORD]…
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import type { Difference } from '../../src/core/comparison/difference';
import { createComparer } from '../../src/renderer/pdf/comparison/comparer';
import { unpackList } from '../../src/shared/packedList';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugTextSources } from './files';

/**
 * Holds either `refused`, with the reason, or the outcome of a comparison. An empty list of
 * `differences` means that the file was compared and none were found.
 */
interface Result {
  name: string;
  refused?: string;
  pages?: number;
  differences?: string[];
  ms?: number;
  /** With one page that was read anew. */
  againMs?: number;
  comparepdfMs?: number;
}

const TIME_LIMIT_MS = 180_000;

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { password: { type: 'string', multiple: true }, one: { type: 'string' } },
});

// With `--one` the script handles a single file, takes its password as the first positional word
// and prints its result as JSON. Otherwise it runs over all files and reports.
if (options.one) process.stdout.write(JSON.stringify(await compareOne(options.one, positionals[0] ?? '')));
else {
  const results = await eachAlone<Result>(pdfFiles(positionals), {
    script: import.meta.filename,
    passwords: options.password,
    timeLimitMs: TIME_LIMIT_MS,
    // A file whose own process fails or takes too long still gets a line in the report instead of
    // ending the run.
    failed: (file, error) => ({ name: basename(file), refused: String(error).slice(0, 300) }),
  });
  for (const { name, refused, differences = [] } of results) {
    if (refused) console.log(`${name}: ${refused}`);
    for (const difference of differences.slice(0, 3)) console.log(`${name}: ${difference}`);
  }
  // Refused files have no list at all and so don't count as compared; an empty list does count.
  const told = results.filter(({ differences }) => differences);
  const different = told.filter(({ differences }) => differences?.length);
  console.log(`${told.length} files compared, ${different.length} with differences.`);
  // The same bound as in `compareOne`, which runs `comparepdf` from 50 pages on: with a lower one
  // here, the table would have gaps.
  const long = told.filter(({ pages = 0 }) => pages >= 50);
  console.table(
    long.map(({ name, pages, ms, againMs, comparepdfMs }) => ({
      file: name,
      pages,
      'ours, ms': ms,
      'again, ms': againMs,
      'comparepdf, ms': comparepdfMs,
    })),
  );
  // Differences make the command fail; refused files alone don't.
  if (different.length) process.exitCode = 1;
}

async function compareOne(file: string, password: string): Promise<Result> {
  plugTextSources();
  const result: Result = { name: basename(file) };
  const bytes = new Uint8Array(readFileSync(file));
  let saved: Uint8Array;
  try {
    // An error in opening or saving is told as a refusal, so the comparison starts only with a
    // file that was really saved.
    saved = (await (await openDocument([bytes], password)).build(undefined, { security: null })).bytes;
  } catch (error) {
    return { ...result, refused: String(error).slice(0, 300) };
  }
  const comparer = createComparer();
  const start = performance.now();
  // Opens one file in the comparer, reads all its pages and returns their keys. The name is part
  // of each key, “file 0” beside “saved 0”, so that the pages of the two files stay apart.
  async function read(name: string, content: Uint8Array) {
    const opened = await comparer.open(name, new Blob([content as Uint8Array<ArrayBuffer>]), password);
    // The error is caught below and becomes the reason of a refusal.
    if (!('pageCount' in opened)) throw new Error(JSON.stringify(opened));
    const pages = Array.from({ length: opened.pageCount }, (_, pageIndex) => ({
      key: `${name} ${pageIndex}`,
      pageIndex,
    }));
    await comparer.read(name, pages);
    return pages.map(({ key }) => key);
  }
  try {
    const keys = [await read('file', bytes), await read('saved', saved)] as const;
    const outcome = await comparer.compare(...keys, {});
    // Covers opening and reading both files as well as comparing them, but not the saving before.
    result.ms = Math.round(performance.now() - start);
    const again = performance.now();
    // The same keys once more, with no call to open or read between: this shows what a repeated
    // comparison costs.
    await comparer.compare(...keys, {});
    result.againMs = Math.round(performance.now() - again);
    result.pages = outcome.pageCount.newer;
    const differences = (await unpackList(outcome.differences, async () => {})) as Difference[];
    // Pages are told from 1. A difference with no place in the newer file gets page 0, since -1
    // stands in for the index.
    result.differences = differences.map(
      ({ kind, newer, before, after }) =>
        `page ${(newer[0]?.page ?? -1) + 1}, ${kind}: ${before.slice(0, 60)} > ${after.slice(0, 60)}`,
    );
  } catch (error) {
    return { ...result, refused: String(error).slice(0, 300) };
  }
  if (result.pages >= 50) result.comparepdfMs = timeComparepdf(file, saved);
  return result;
}

function timeComparepdf(file: string, saved: Uint8Array) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const other = join(folder, 'saved.pdf');
  writeFileSync(other, saved);
  const start = performance.now();
  try {
    // The offscreen platform lets this Qt program run without a display.
    execFileSync('comparepdf', [file, other], {
      env: { ...process.env, QT_QPA_PLATFORM: 'offscreen' },
      stdio: 'ignore',
    });
  } catch {
    // It ends with an error where it finds a difference.
  }
  rmSync(folder, { recursive: true });
  return Math.round(performance.now() - start);
}
