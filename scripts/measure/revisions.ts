// Turns the first page of each file, adds that as a revision, and lets qpdf and poppler compare it with a whole build.
//   npm run measure -- revisions FILE_OR_FOLDER… [--keep FOLDER]
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { changePages } from '../../src/core/document/pageList';
import { sameBytes } from '../../src/core/pdf/strings';
import { appendRevision } from '../../src/core/revisions/appendRevision';
import { listRevisions } from '../../src/core/revisions/listRevisions';
import { joinBytes } from '../../src/shared/joinBytes';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugEngineCMaps } from './files';
import { complaints, digest, poppler } from './otherReaders';

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { keep: { type: 'string' }, one: { type: 'string' } },
});

interface Result {
  name: string;
  outcome: string;
  faults: string[];
  built: number;
  update: number;
  again: number;
  ms: number;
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

if (options.one) process.stdout.write(JSON.stringify(await tryFile(options.one)));
else {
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
  process.exitCode = Number(results.some(({ faults }) => faults.length > 0));
}

async function tryFile(file: string): Promise<Result> {
  plugEngineCMaps();
  const before = new Uint8Array(readFileSync(file));
  let built: Uint8Array;
  try {
    const document = await openDocument([before]);
    const [first] = document.pages;
    const turned = changePages(document.pages, page => page === first && { rotation: 90 });
    built = (await document.build(turned)).bytes;
  } catch (error) {
    return blank(file, `not built: ${error}`);
  }
  const start = performance.now();
  const appended = await appendRevision(before, built, 'Relu');
  const ms = Math.round(performance.now() - start);
  if ('refusal' in appended) return blank(file, appended.refusal);
  const bytes = joinBytes([before, appended.update]);
  const again = await appendRevision(bytes, built);

  const listed = performance.now();
  const versions = await listRevisions(bytes);
  const listMs = Math.round(performance.now() - listed);
  const faults: string[] = [];
  if (!sameBytes(bytes.subarray(0, before.length), before)) faults.push('the earlier version has changed');
  if (versions.length !== (await listRevisions(before)).length + 1) faults.push(`${versions.length} versions listed`);
  if (versions.at(-1)?.label !== 'Relu') faults.push('no label');

  const folder = options.keep ?? mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const [whole, revised] = [join(folder, `whole-${basename(file)}`), join(folder, basename(file))];
  writeFileSync(whole, built);
  writeFileSync(revised, bytes);
  const known = new Set([...complaints(file, ''), ...complaints(whole, '')]);
  faults.push(...complaints(revised, '').filter(line => !known.has(line)));
  for (const command of [
    ['pdftotext', '-layout'],
    ['pdftoppm', '-r', '30', '-l', '5'],
  ]) {
    const [seen, expected] = [revised, whole].map(pdf =>
      digest(
        poppler(command[0] as string, '', ...command.slice(1), pdf, ...(command[0] === 'pdftotext' ? ['-'] : [])) ??
          'unread',
      ),
    );
    if (seen !== expected) faults.push(`${command[0]} sees something else`);
  }
  if (!options.keep) rmSync(folder, { recursive: true });
  return {
    ...blank(file, 'appended'),
    faults,
    built: built.length,
    update: bytes.length - before.length,
    again: 'update' in again ? again.update.length : -1,
    ms,
    listMs,
  };
}
