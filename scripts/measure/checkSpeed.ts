// Times a check in a process of its own, as it has a worker of its own, in turn with `qpdf --check`.
//   npm run measure -- checkSpeed [--target auto|A-2b|X-4…] [--rounds 5] FILE_OR_FOLDER…
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { parseArgs } from 'node:util';
import { openedEncryption, openPdf } from '../../src/core/pdf/openPdf';
import { inspect } from '../../src/core/standards/inspection/inspection';
import { checkConformanceLevel } from '../../src/core/standards/reports/checkConformanceLevel';
import type { ConformanceTarget } from '../../src/core/standards/reports/conformance';
import { pdfFiles, plugTextSources } from './files';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    target: { type: 'string', default: 'auto' },
    rounds: { type: 'string', default: '5' },
    one: { type: 'string' },
  },
});
// With `--one` the script is the child that `compare` starts for each round; otherwise it goes
// through the files one after the other.
if (values.one) await check(values.one);
else for (const file of pdfFiles(positionals)) compare(file);

async function check(path: string) {
  plugTextSources();
  // The clock starts after the imports and the text sources, but before the file is read, so
  // reading, opening and checking are all in the time.
  const start = performance.now();
  const file = new Uint8Array(readFileSync(path));
  const doc = await openPdf(file);
  const seen = inspect(doc, { file, isEncrypted: openedEncryption(doc) !== null });
  checkConformanceLevel(seen, values.target as ConformanceTarget);
  // Nothing else may go to stdout, as `compare` turns the whole of it into a number.
  process.stdout.write(String(performance.now() - start));
}

/** The lowest time is the one that a busy machine has disturbed least. */
function compare(file: string) {
  const ours = [import.meta.filename, '--target', values.target, '--one', file];
  const rounds = Array.from({ length: Number(values.rounds) }, () => {
    const start = performance.now();
    // The exit code is not looked at: a file in which qpdf finds errors is timed like any other.
    spawnSync('qpdf', ['--check', file]);
    const checked = performance.now();
    const { stdout, stderr } = spawnSync(process.execPath, ours, { encoding: 'utf8' });
    // A child that failed before its last step has printed no time; what it said on stderr becomes
    // the error and ends the run.
    if (!stdout) throw new Error(stderr);
    // `ours` holds the start of the process and its imports, `alone` only what the child timed
    // itself.
    return { qpdf: checked - start, ours: performance.now() - checked, alone: Number(stdout) };
  });
  const sorted = (who: 'qpdf' | 'ours' | 'alone') => rounds.map(round => round[who]).sort((a, b) => a - b);
  // With 5 rounds the middle is index 2, the third lowest; with 4 it is index 2 too, the higher of
  // the two in the middle.
  const times = (who: 'qpdf' | 'ours' | 'alone') => ({
    lowest: Math.round(sorted(who)[0] ?? 0),
    middle: Math.round(sorted(who)[rounds.length >> 1] ?? 0),
  });
  console.log(basename(file), {
    'qpdf --check, ms': times('qpdf'),
    'ours, ms': times('ours'),
    'ours without the start of its process, ms': times('alone'),
  });
}
