// Times laying documents out two pages to a sheet, from their opening on, beside the filter of CUPS that does the same.
//   npm run measure -- sheetSpeed FILE…
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { openPdf } from '../../src/core/pdf/openPdf';
import { savePdf } from '../../src/core/pdf/savePdf';
import { facesOfLayout } from '../../src/core/printing/layoutForPrint';
import { preparePrint } from '../../src/core/printing/preparePrint';
import type { Face } from '../../src/core/printing/sheet';
import { writeFaces } from '../../src/core/printing/writeFaces';

const FILTER = '/usr/lib/cups/filter/pdftopdf';

/**
 * The script starts itself again with `--one` for each file, so that our work is measured as a
 * whole process like the filter's, the start of Node included.
 */
const [first = '', ...rest] = process.argv.slice(2);
if (first === '--one') process.stdout.write(JSON.stringify(await layOut(rest[0] as string)));
else {
  for (const file of [first, ...rest]) {
    const ours = timed(process.execPath, [import.meta.filename, '--one', file]);
    // A CUPS filter takes job, user, title, number of copies, options and file, in this order.
    const theirs = timed(FILTER, ['1', 'user', 'title', '1', 'number-up=2 media=A4', file]);
    console.log(basename(file), {
      ...JSON.parse(ours.output),
      'ours, s of processor': ours.seconds,
      'pdftopdf, s of processor': theirs.seconds,
      'to pdftopdf': Number((ours.seconds / theirs.seconds).toFixed(2)),
      'memory, MB': ours.megabytes,
      'pdftopdf, MB': theirs.megabytes,
    });
  }
}

async function layOut(file: string) {
  const steps: Record<string, number> = {};
  let start = performance.now();
  // Closes a step and starts the clock for the next, so each call must directly follow the work it
  // names: time spent between two calls goes to the later one.
  function done(step: string) {
    steps[`${step}, ms`] = Math.round(performance.now() - start);
    start = performance.now();
  }
  const doc = await openPdf(readFileSync(file));
  done('open');
  await preparePrint(doc, { comments: true, fieldsOnly: false });
  done('prepare');
  const faces = facesOfLayout(doc, { imposition: { kind: 'nup', perSheet: 2, sheet: 'A4' } }) as Face[];
  const sheets = await writeFaces(doc, faces);
  done('lay out');
  const { length } = await savePdf(sheets);
  done('save');
  return { ...steps, sheets: faces.length, 'MB written': Number((length / 2 ** 20).toFixed(1)) };
}

/**
 * Runs a command under GNU time, which writes its own line to standard error after all that the
 * command has put there; hence the last line is read. "1.20 0.30 204800" gives 1.5 seconds of
 * processor and 200 MB at the peak. Output is taken as latin1 because the filter writes a PDF
 * there, which need not be valid UTF-8.
 */
function timed(command: string, args: readonly string[]) {
  const limits = { encoding: 'latin1', maxBuffer: 1 << 30, timeout: 120_000 } as const;
  const { stdout, stderr } = spawnSync('/usr/bin/time', ['-f', '%U %S %M', command, ...args], limits);
  const [user = 0, system = 0, kilobytes = 0] = (stderr.trim().split('\n').at(-1) ?? '').split(' ').map(Number);
  return { output: stdout, seconds: Number((user + system).toFixed(2)), megabytes: Math.round(kilobytes / 1024) };
}
