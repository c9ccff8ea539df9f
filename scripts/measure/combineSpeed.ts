// Times combining files into one beside `qpdf --empty --pages`. Those that can't be combined are named and left out.
//   npm run measure -- combineSpeed FILE_OR_FOLDER…
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { combineFiles } from '../../src/core/build/combineFiles';
import { pdfFiles } from './files';

const ROUNDS = 3;

/**
 * Node tells both times in microseconds. Processor time, unlike the clock, hardly suffers from
 * other work on the machine.
 */
const seconds = ({ userCPUTime, systemCPUTime }: NodeJS.ResourceUsage) => (userCPUTime + systemCPUTime) / 1e6;
const [first = '', ...rest] = process.argv.slice(2);
if (first === '--one') await combineHere(rest[0] as string, rest.slice(1));
else compare(pdfFiles([first, ...rest]));

async function combineHere(built: string, paths: string[]) {
  // Taken after the imports, so that loading the code is not counted. Reading the files and
  // writing the result are, as they are for qpdf.
  const before = seconds(process.resourceUsage());
  const files = paths.map(path => ({ name: basename(path), bytes: readFileSync(path) }));
  const { bytes, pages } = await combineFiles(files, { bookmarks: true });
  writeFileSync(built, bytes);
  console.log(JSON.stringify({ pages, time: seconds(process.resourceUsage()) - before }));
}

function compare(paths: string[]) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const [ours, theirs] = [join(folder, 'ours.pdf'), join(folder, 'theirs.pdf')];
  const run = (...files: string[]) =>
    spawnSync(process.execPath, [import.meta.filename, '--one', ours, ...files], { encoding: 'utf8' });
  // Each file is first tried alone with both programs, so that one bad file can't spoil the
  // rounds. qpdf ends with 2 for errors and with 3 for mere warnings, so a file with warnings
  // stays.
  const taken = paths.filter(path => {
    const { status, stderr } = run(path);
    if (status) console.log(basename(path), /Error: .*/.exec(stderr)?.[0]);
    return status === 0 && spawnSync('qpdf', ['--no-warn', path, theirs]).status !== 2;
  });

  const rounds = Array.from({ length: ROUNDS }, () => {
    const options = ['-f', '%U %S', 'qpdf', '--no-warn', '--empty', '--pages', ...taken, '--', theirs];
    // `%U %S` gives seconds in user and system mode on the last line of stderr, after any words of
    // qpdf: “0.52 0.08” makes 0.6.
    const { stderr } = spawnSync('/usr/bin/time', options, { encoding: 'utf8' });
    const [user = 0, system = 0] = (stderr.trim().split('\n').at(-1) ?? '').split(' ').map(Number);
    const { pages, time } = JSON.parse(run(...taken).stdout);
    return { files: taken.length, pages, 'qpdf, s': user + system, 'ours, s': time, 'to qpdf': time / (user + system) };
  });
  // The whole round with the median ratio is printed, so its figures belong together.
  console.log(rounds.sort((a, b) => a['to qpdf'] - b['to qpdf'])[ROUNDS >> 1]);
  rmSync(folder, { recursive: true });
}
