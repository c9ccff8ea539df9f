// Times opening and building whole documents beside qpdf reading and writing them, and the pauses of a page meanwhile.
//   npm run measure -- buildSpeed [--tagged] FILE_OR_FOLDER…
import { execFileSync, spawnSync } from 'node:child_process';
import { copyFileSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { openDocument } from '../../test/openDocument';
import { browserPath, pdfFiles } from './files';

const ROUNDS = 3;
const MAX_PAUSE_MS = 100;
const GNU_TIME = '/usr/bin/time';

/** The documents get tags of our own. */
const TAGGED = '--tagged';
const tagging = process.argv.includes(TAGGED);
/**
 * The flag is taken out first, wherever it stands, so that the other words keep their positions in
 * both modes.
 */
const [first = '', ...rest] = process.argv.slice(2).filter(word => word !== TAGGED);
// With `--one` the script is the child that `compare` starts for each round. It may print nothing
// but this JSON, which `compare` parses.
if (first === '--one') process.stdout.write(JSON.stringify(await timeOurs(rest[0] as string, rest[1] as string)));
else await compare(pdfFiles([first, ...rest]));

/** The build opens the file again by itself: its time is all that a save costs. */
async function timeOurs(file: string, built: string) {
  // `maxRSS` is a peak in kilobytes and never falls, so it is read before the file is: what the
  // process takes merely to start can then be told apart.
  const idleMegabytes = process.resourceUsage().maxRSS / 1024;
  const start = performance.now();
  const { pages, build } = await openDocument([readFileSync(file)]);
  const opened = performance.now();
  // Writing the file counts as part of the build, as it does in qpdf's time.
  writeFileSync(built, (await build(undefined, { tagging })).bytes);
  const megabytes = process.resourceUsage().maxRSS / 1024;
  return { pages: pages.length, loadMs: opened - start, buildMs: performance.now() - opened, megabytes, idleMegabytes };
}

function timeQpdf(file: string, built: string) {
  const start = performance.now();
  // `%M` is the peak of memory in kilobytes. It is printed after the program ends, so it is the
  // last line of stderr, behind whatever qpdf itself had to say.
  const { stderr } = spawnSync(GNU_TIME, ['-f', '%M', 'qpdf', '--no-warn', file, built], { encoding: 'utf8' });
  return { qpdfMs: performance.now() - start, qpdfMegabytes: Number(stderr.trim().split('\n').at(-1)) / 1024 };
}

async function compare(files: string[]) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const [built, probe] = [join(folder, 'built.pdf'), join(folder, 'probe')];
  // Loaded only here: they would count in the memory of a build.
  const [{ bundleProbe }, { chromium }, { preview }] = [
    await import('../../test/buildProbe/bundle'),
    await import('playwright-core'),
    await import('vite'),
  ];
  await bundleProbe(probe);
  const server = await preview({ configFile: false, build: { outDir: probe }, preview: { port: 0 } });
  const browser = await chromium.launch({ executablePath: browserPath() });
  const rows: Record<string, Record<string, number>> = {};

  for (const file of files) {
    const page = await browser.newPage();
    // Each file replaces the one before under the same name, which the page fetches as
    // `/file.pdf`.
    copyFileSync(file, join(probe, 'file.pdf'));
    await page.goto(`${server.resolvedUrls?.local[0]}index.html`);
    await page.waitForFunction(() => window.probeBuild);

    const rounds: Record<string, number>[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      // qpdf goes first because both write to `built`: our output then overwrites qpdf's, and the
      // size told in the row is that of our file.
      const qpdf = timeQpdf(file, built);
      // In a new process, so that its code is not warmed up nor its heap filled; and not started by this
      // one, whose peak of memory it would inherit.
      const output = execFileSync(
        GNU_TIME,
        ['-f', '', process.execPath, import.meta.filename, '--one', file, built, ...(tagging ? [TAGGED] : [])],
        {
          encoding: 'utf8',
          stdio: 'pipe',
        },
      );
      // `execFileSync` throws where the child fails, so a round that gets here has a whole result.
      const ours: Awaited<ReturnType<typeof timeOurs>> = JSON.parse(output);
      const inPage = await page.evaluate(({ pages, tagging }) => window.probeBuild('/file.pdf', pages, { tagging }), {
        pages: ours.pages,
        tagging,
      });
      // One file that fails in the page ends the whole run, before any row is printed.
      if ('error' in inPage) throw new Error(inPage.error);
      rounds.push({ ...qpdf, ...ours, inPageMs: inPage.ms, pauseMs: inPage.longestPauseMs });
    }
    await page.close();

    const sorted = (key: string) => rounds.map(round => round[key] ?? 0).sort((a, b) => a - b);
    // The median of the rounds, each figure by itself: 120, 90 and 100 are sorted to 90, 100, 120,
    // and index 3 >> 1 = 1 gives 100. The figures of a row may thus come from different rounds.
    const middle = (key: string) => Math.round(sorted(key)[ROUNDS >> 1] ?? 0);
    const ratio = (ours: number, theirs: number) => Number((ours / theirs).toFixed(2));
    // Here the worst round counts, not the middle one, since a single long pause is already felt.
    // Beyond `MAX_PAUSE_MS` the command ends with code 1, but still measures the other files.
    const pause = Math.round(sorted('pauseMs').at(-1) ?? 0);
    if (pause > MAX_PAUSE_MS) process.exitCode = 1;
    rows[basename(file)] = {
      pages: middle('pages'),
      'file, KB': Math.round(statSync(file).size / 1024),
      'built, KB': Math.round(statSync(built).size / 1024),
      'qpdf, ms': middle('qpdfMs'),
      'load to qpdf': ratio(middle('loadMs'), middle('qpdfMs')),
      'build to qpdf': ratio(middle('buildMs'), middle('qpdfMs')),
      'in a page to qpdf': ratio(middle('inPageMs'), middle('qpdfMs')),
      'qpdf, MB': middle('qpdfMegabytes'),
      'ours, MB': middle('megabytes'),
      'of these idle, MB': middle('idleMegabytes'),
      'memory to qpdf': ratio(middle('megabytes'), middle('qpdfMegabytes')),
      'longest pause, ms': pause,
    };
  }
  await browser.close();
  await server.close();
  rmSync(folder, { recursive: true });
  // Printed at the end, so that a table appears only when all files have gone through.
  for (const [name, row] of Object.entries(rows)) console.log(name, row);
}
