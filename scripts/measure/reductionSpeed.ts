// Times reduced copies beside Ghostscript and qpdf, with the pauses of a page meanwhile, and compares their sizes.
//   npm run measure -- reductionSpeed [--level lossless|screen|balanced|print] [--keep FOLDER] FILE_OR_FOLDER…
import { execFileSync } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { chromium } from 'playwright-core';
import { preview } from 'vite';
import { openPdf } from '../../src/core/pdf/openPdf';
import { DOWNSAMPLE_PRESETS } from '../../src/core/reduction/images/presets';
import { bundleProbe } from '../../test/buildProbe/bundle';
import { browserPath, pdfFiles } from './files';

const ROUNDS = 3;
/**
 * A longer pause in a single round makes the exit code 1, but the remaining files are still
 * measured.
 */
const MAX_PAUSE_MS = 50;
/** Those of Ghostscript that bring pictures to the same resolution; its lowest is 72. */
const THEIRS = { lossless: 'default', screen: 'screen', balanced: 'ebook', print: 'printer' };

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { level: { type: 'string', default: 'balanced' }, keep: { type: 'string' } },
});
const level = values.level as keyof typeof THEIRS;
const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
/**
 * Without --keep the reduced copies lie in the temporary folder and go with it at the end. With it
 * they stay, while the bundle and the served file still go.
 */
const kept = values.keep ?? folder;
mkdirSync(kept, { recursive: true });

// The bundle goes into the folder that the server then offers, and files copied there later can be
// fetched by the page too.
await bundleProbe(folder);
const server = await preview({ configFile: false, build: { outDir: folder }, preview: { port: 0 } });
const browser = await chromium.launch({ executablePath: browserPath() });

/**
 * Time on the clock, the start of the process included. A program that ends with an error throws,
 * so no time is noted for it.
 */
function timed(program: string, args: string[]) {
  const start = performance.now();
  execFileSync(program, args, { stdio: 'ignore' });
  return performance.now() - start;
}

for (const file of pdfFiles(positionals)) {
  const name = basename(file, '.pdf');
  const built = (by: string) => join(kept, `${name}-${by}.pdf`);
  const pages = (await openPdf(readFileSync(file))).getPageCount();
  // Each file takes the place of the one before under a fixed name, so the page can fetch the same
  // path whatever the original is called.
  copyFileSync(file, join(folder, 'file.pdf'));
  const times: Record<'gs' | 'qpdf' | 'ours' | 'pause', number[]> = { gs: [], qpdf: [], ours: [], pause: [] };
  let pictures = '';
  // The programs take turns within a round, so that a slow spell of the machine doesn't fall on
  // one of them alone.
  for (let round = 0; round < ROUNDS; round++) {
    const settings = ['-q', '-dNOPAUSE', '-dBATCH', `-dPDFSETTINGS=/${THEIRS[level]}`, '-sDEVICE=pdfwrite'];
    times.gs.push(timed('gs', [...settings, '-o', built('gs'), file]));
    // Files with mere warnings would otherwise end with a code that makes the call throw.
    times.qpdf.push(timed('qpdf', ['--no-warn', '--warning-exit-0', '--object-streams=generate', file, built('qpdf')]));
    const page = await browser.newPage();
    await page.goto(`${server.resolvedUrls?.local[0]}index.html`);
    await page.waitForFunction(() => window.probeReduction);
    // This function runs in the page and sees only the arguments handed to it, not the variables
    // around it. For lossless copies null takes the place of a preset. The file comes back as
    // base64, which is decoded below.
    const ours = await page.evaluate(
      ([pages, downsample]) => window.probeReduction('/file.pdf', pages, { downsample }),
      [pages, level === 'lossless' ? null : DOWNSAMPLE_PRESETS[level]] as const,
    );
    await page.close();
    writeFileSync(built('ours'), Buffer.from(ours.file, 'base64'));
    times.ours.push(ours.ms);
    times.pause.push(ours.pauseMs);
    pictures = `${ours.reduced?.reduced} reduced, ${ours.reduced?.kept} kept`;
  }

  // Sorts in place and takes the middle: 310, 290 and 500 ms give 310, so one odd round doesn't
  // count.
  const middle = (by: keyof typeof times) => Math.round(times[by].sort((a, b) => a - b)[ROUNDS >> 1] ?? 0);
  const kilobytes = (path: string) => Math.round(statSync(path).size / 1024);
  // Below 1, ours is the smaller or the faster: 150 to 200 gives 0.75.
  const ratio = (ours: number, theirs: number) => Number((ours / theirs).toFixed(2));
  // The worst of the rounds, not the middle one, since a single long pause is already too much.
  const pause = Math.round(Math.max(...times.pause));
  if (pause > MAX_PAUSE_MS) process.exitCode = 1;
  console.log(name, {
    pages,
    pictures,
    'file, KB': kilobytes(file),
    'ours, KB': kilobytes(built('ours')),
    'gs, KB': kilobytes(built('gs')),
    'qpdf, KB': kilobytes(built('qpdf')),
    'size to gs': ratio(kilobytes(built('ours')), kilobytes(built('gs'))),
    'ours, ms': middle('ours'),
    'gs, ms': middle('gs'),
    'qpdf, ms': middle('qpdf'),
    'time to gs': ratio(middle('ours'), middle('gs')),
    'time to qpdf': ratio(middle('ours'), middle('qpdf')),
    'longest pause, ms': pause,
  });
}
await browser.close();
await server.close();
rmSync(folder, { recursive: true });
