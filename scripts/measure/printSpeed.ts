// Processor time for laying out whole documents two pages to a sheet, beside the filter with which CUPS does it.
//   npm run measure -- printSpeed FILE_OR_FOLDER…
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { createSheetMaker } from '../../src/renderer/pdf/printing/sheetMaker';
import { pdfFiles } from './files';

const ROUNDS = 3;
const FILTER = '/usr/lib/cups/filter/pdftopdf';

/**
 * Both come in microseconds: 1,500,000 and 500,000 make 2 seconds.
 */
const seconds = ({ userCPUTime, systemCPUTime }: NodeJS.ResourceUsage) => (userCPUTime + systemCPUTime) / 1e6;
const [first = '', ...rest] = process.argv.slice(2);
// The script calls itself with --one, so that each round of ours has a process of its own, as the
// filter has.
if (first === '--one') await layOut(rest[0] as string);
else for (const file of pdfFiles([first, ...rest])) console.log(basename(file), compare(file));

async function layOut(file: string) {
  // Taken after the imports above have loaded, so neither they nor the start of Node count in our
  // time.
  const before = seconds(process.resourceUsage());
  const { make } = createSheetMaker({ bytes: readFileSync(file) });
  const layout = { imposition: { kind: 'nup', perSheet: 2, sheet: 'A4' } } as const;
  const { faces } = await make({ layout, comments: true, fieldsOnly: false });
  console.log(JSON.stringify({ faces, time: seconds(process.resourceUsage()) - before }));
}

function compare(file: string) {
  const rounds = Array.from({ length: ROUNDS }, () => {
    // A CUPS filter expects job, user, title, copies, options and file in this order.
    const options = ['-f', '%U %S', FILTER, '1', 'user', 'title', '1', 'number-up=2', file];
    const theirs = spawnSync('/usr/bin/time', options, { encoding: 'utf8', stdio: ['ignore', 'ignore', 'pipe'] });
    // The filter may write to stderr as well; the line of `time` comes last. “0.12 0.03” makes
    // 0.15 s.
    const [user = 0, system = 0] = (theirs.stderr.trim().split('\n').at(-1) ?? '').split(' ').map(Number);
    const ours = spawnSync(process.execPath, [import.meta.filename, '--one', file], { encoding: 'utf8' });
    const { faces, time } = JSON.parse(ours.stdout);
    return { faces, 'pdftopdf, s': user + system, 'ours, s': time, 'to pdftopdf': time / (user + system) };
  });
  // The middle round by ratio, at index 3 >> 1 = 1. It is kept whole, so its times and its ratio
  // belong together.
  return rounds.sort((a, b) => a['to pdftopdf'] - b['to pdftopdf'])[ROUNDS >> 1];
}
