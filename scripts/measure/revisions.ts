// Adds three revisions to each file, and lets qpdf and poppler compare each with a whole build.
//   npm run measure -- revisions FILE_OR_FOLDER… [--keep FOLDER]
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { changePages } from '../../src/core/document/pageList';
import { LABEL_KEY } from '../../src/core/metadata/infoKeys';
import { sameBytes } from '../../src/core/pdf/strings';
import { appendRevision } from '../../src/core/revisions/appendRevision';
import { listRevisions } from '../../src/core/revisions/listRevisions';
import { joinBytes } from '../../src/shared/joinBytes';
import { inventory } from '../../test/inventory';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugTextSources } from './files';
import { complaints, digest, poppler } from './otherReaders';

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { keep: { type: 'string' }, one: { type: 'string' } },
});

interface Result {
  name: string;
  outcome: string;
  faults: string[];
  /**
   * Bytes of the whole build for the first change, to set beside the update for the same change.
   */
  built: number;
  /**
   * Bytes that the first revision adds.
   */
  update: number;
  /**
   * Bytes that the second and third add together.
   */
  again: number;
  /**
   * Spent on appending, all revisions together; building isn't included.
   */
  ms: number;
  /**
   * Spent on the latest listing only, which has the most versions to go through.
   */
  listMs: number;
}

const blank = (file: string, outcome: string): Result => ({
  name: basename(file),
  outcome,
  faults: [],
  built: 0,
  update: 0,
  again: 0,
  ms: 0,
  listMs: 0,
});

/** What a signature leaves behind in a file that is written anew has no place in a comparison. */
const OF_SIGNATURES = new Set(['signatures', 'fields', 'form']);

type Pages = Awaited<ReturnType<typeof openDocument>>['pages'];

/** One after the other: each is added to the file that the one before has left. */
const CHANGES: Record<string, (pages: Pages) => Pages> = {
  // The callback gives false for each page but the first.
  turned: pages => changePages(pages, page => page === pages[0] && { rotation: 90 }),
  'turned round, without the last': pages => pages.slice(0, Math.max(1, pages.length - 1)).reverse(),
  'as it was': pages => pages,
};

if (options.one) process.stdout.write(JSON.stringify(await tryFile(options.one)));
else {
  // Each file is tried by this same script with --one, which reads its options afresh, so --keep
  // has to be handed on.
  const results = await eachAlone<Result>(pdfFiles(positionals), {
    script: import.meta.filename,
    flags: options.keep ? ['--keep', options.keep] : [],
    timeLimitMs: 120_000,
    failed: (file, error) => blank(file, `failed: ${String(error).slice(-300)}`),
  });
  for (const { name, faults, ...row } of results) console.log(name, JSON.stringify(row), ...faults);
  const sum = (count: (result: Result) => number) => results.reduce((all, result) => all + count(result), 0);
  for (const outcome of new Set(results.map(result => result.outcome)))
    console.log(results.filter(result => result.outcome === outcome).length, outcome);
  console.log({
    faults: sum(({ faults }) => Number(faults.length > 0)),
    'built, KB': sum(({ built }) => built) >> 10,
    'updates, KB': sum(({ update }) => update) >> 10,
    'further ones, KB': sum(({ again }) => again) >> 10,
  });
  // Refusals and failures show in the counts of outcomes; by themselves they leave the exit code
  // at 0.
  process.exitCode = Number(results.some(({ faults }) => faults.length > 0));
}

async function tryFile(file: string): Promise<Result> {
  plugTextSources();
  const before = new Uint8Array(readFileSync(file));
  const result = blank(file, 'appended');
  const folder = options.keep ?? mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  // Each change writes over the files of the one before, so what --keep leaves is the state after
  // the last change that was written.
  const [whole, revised] = [join(folder, `whole-${basename(file)}`), join(folder, basename(file))];
  try {
    const document = await openDocument([before]);
    const versionsBefore = (await listRevisions(before)).length;
    let bytes = before;
    for (const [index, [change, changed]] of Object.entries(CHANGES).entries()) {
      // Each build starts from the pages of the original, not from those of the change before. The
      // revision, however, is added to all earlier ones, so the third has to bring the first state
      // back on top of two others.
      const { bytes: built } = await document.build(changed(document.pages));
      const start = performance.now();
      const appended = await appendRevision(bytes, built, change, { keepsSignatures: true });
      result.ms += Math.round(performance.now() - start);
      // The number tells which change was refused: 1 for the second, 2 for the third, none for the
      // first, as 0 gives way to the empty string. The sizes stay at zero, so a refused file adds
      // nothing to the sums.
      if ('refusal' in appended) return blank(file, `${appended.refusal} ${index || ''}`);
      const earlier = bytes;
      bytes = joinBytes([earlier, appended.update]);
      if (!index) {
        result.built = built.length;
        result.update = appended.update.length;
      } else result.again += appended.update.length;

      const listed = performance.now();
      const versions = await listRevisions(bytes);
      result.listMs = Math.round(performance.now() - listed);
      const fault = (text: string) => result.faults.push(`${change}: ${text}`);
      // A signature covers bytes at fixed places, so a revision may only follow what is there and
      // must not touch it.
      if (!sameBytes(bytes.subarray(0, earlier.length), earlier)) fault('the earlier version has changed');
      // A file that had 2 versions must list 3 after the first change and 5 after the third.
      if (versions.length !== versionsBefore + index + 1) fault(`${versions.length} versions listed`);
      if (versions.at(-1)?.label !== change) fault('no label');
      writeFileSync(whole, built);
      writeFileSync(revised, bytes);
      for (const difference of differences(file, whole, revised)) fault(difference);
    }
  } catch (error) {
    // Faults and sizes from the changes before the error are kept.
    return { ...result, outcome: `failed: ${error}` };
  } finally {
    if (!options.keep) rmSync(folder, { recursive: true });
  }
  return result;
}

/** Between a file with a revision and the same document written whole, as other programs see them. */
function differences(original: string, whole: string, revised: string) {
  // What qpdf already says of the original or of the whole build isn't laid to the revision. This
  // works by comparing whole lines, since paths and numbers have been taken out of them.
  const known = new Set([...complaints(original, ''), ...complaints(whole, '')]);
  const found = complaints(revised, '').filter(line => !known.has(line));
  const [seen, expected] = [inventory(revised), inventory(whole)];
  // Compares only whether each could be read; if neither could, that is no difference.
  if (!seen !== !expected) found.push('qpdf reads only one of them');
  const isSigned = !!seen?.signatures.length;
  for (const [subject, told] of Object.entries(seen ?? {})) {
    if (isSigned && OF_SIGNATURES.has(subject)) continue;
    // The label belongs to the revision alone. Left in, it would push the lines after it out of
    // step with those of the whole build.
    const lines = told.filter(line => !line.startsWith(`/${LABEL_KEY}`));
    const others: readonly string[] = expected?.[subject as keyof typeof expected] ?? [];
    // Finds the first line that differs, a surplus one included. Lines that are merely lacking
    // show only by the count: “a, b” against “a, b, c” gives -1 here, but 2 isn't 3.
    const at = lines.findIndex((line, index) => line !== others[index]);
    if (at >= 0 || lines.length !== others.length)
      found.push(
        `other ${subject}, ${others.length} → ${lines.length}: ${others[at]?.slice(0, 200)} → ${lines[at]?.slice(0, 200)}`,
      );
  }
  for (const command of [
    ['pdftotext', '-layout'],
    ['pdftoppm', '-r', '30', '-l', '5'],
  ]) {
    // Hashes what each program prints for both files. pdftotext needs “-” to print instead of
    // writing a file, while pdftoppm prints by itself when no name for its output is given. Two
    // files that can't be read count as alike; if only one can't, that is a difference.
    const [seen, expected] = [revised, whole].map(pdf =>
      digest(
        poppler(command[0] as string, '', ...command.slice(1), pdf, ...(command[0] === 'pdftotext' ? ['-'] : [])) ??
          'unread',
      ),
    );
    if (seen !== expected) found.push(`${command[0]} sees something else`);
  }
  return found;
}
