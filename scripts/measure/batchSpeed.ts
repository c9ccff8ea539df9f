// Times a batch in a page beside qpdf, run for each file, with the pauses of the page and the memory of its browser.
//   npm run measure -- batchSpeed [--options JSON] [--password NAME.pdf=PASSWORD]… [--keep FOLDER] FILE_OR_FOLDER…
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { openBatchPage } from './batchPage';
import { pdfFiles } from './files';
import { secondsOfChildren } from './secondsOfChildren';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    options: { type: 'string', default: '{"output":"pdf"}' },
    password: { type: 'string', multiple: true, default: [] },
    keep: { type: 'string' },
  },
});
/**
 * Takes what qpdf writes: each run overwrites the output of the one before.
 */
const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
if (values.keep) mkdirSync(values.keep, { recursive: true });
const files = pdfFiles(positionals);
const megabytes: number[] = [];

const batch = await openBatchPage({
  paths: files,
  passwords: new Map(values.password.map(entry => entry.split('=', 2) as [string, string])),
  // Adds a 0 for each finished file, and puts the browser's memory in place of every 50th. After
  // file 50 `push` returns 50, so entry 49 gets the value; the zeros are filtered out when the
  // list is printed. `batch` is set by then, since files are made only during `run`.
  onMade(name, bytes) {
    if (values.keep) writeFileSync(join(values.keep, name), bytes);
    if (megabytes.push(0) % 50 === 0) megabytes[megabytes.length - 1] = batch.usage().megabytes;
  },
});
const { ms, pauseMs, told } = await batch.run(JSON.parse(values.options));
/**
 * Has to come before `stop`: the figures are read from living processes, and those of the browser
 * end there.
 */
const { seconds } = batch.usage();
await batch.stop();

/**
 * The count of the children's time may already hold earlier ones, so only its growth over the loop
 * is qpdf's.
 */
const [start, before] = [performance.now(), secondsOfChildren()];
for (const file of files)
  spawnSync('qpdf', ['--no-warn', file, join(folder, 'qpdf.pdf')], { stdio: 'ignore', timeout: 60_000 });
const qpdfMs = performance.now() - start;
const qpdfSeconds = secondsOfChildren() - before;
rmSync(folder, { recursive: true });

for (const { name, note, error } of told) if (error || note) console.log(`  ${name}  ${error ?? note}`);
/**
 * Sorts `told` itself, which is harmless to the count of failures below but loses the order of the
 * batch.
 */
const slowest = told.sort((a, b) => b.ms - a.ms).slice(0, 5);
console.log({
  files: files.length,
  failed: told.filter(({ error }) => error).length,
  'ours, s': ms / 1000,
  'qpdf, s': qpdfMs / 1000,
  'processor time, s': seconds,
  'of qpdf, s': qpdfSeconds,
  'time to qpdf': ms / qpdfMs,
  'longest pause, ms': Math.round(pauseMs),
  'browser after each 50 files, MB': megabytes.filter(Boolean).join(' '),
  slowest: slowest.map(({ name, ms }) => `${name} ${Math.round(ms)}`).join(', '),
});
