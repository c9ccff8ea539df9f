/*
 * Measures searches in the running program: how long one takes in a long manual and in scans, and
 * how much memory the page holds after three of them. Each figure comes from a program opened for
 * it alone, which is closed again whether the work succeeds or fails. The times stand beside
 * pdftotext piped into grep, the memory beside the same program without a search. The program has
 * to be built before a contest begins, since opening it doesn't build it.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { pageMegabytes } from '../pageMegabytes';
import { LONG_MANUAL, scans } from './material';
import { runPeer } from './processes';
import { buildProgram, type OpenedProgram, openInProgram } from './program';
import type { Row } from './row';

const WORDS = ['function', 'regression', 'matrix'] as const;
/** The browser gives back what a page no longer needs at some time of its own, up to so long after the last. */
const REST_MS = 20_000;

/** From the key that starts the search to its last hit, in ms. */
async function searchFor({ page }: OpenedProgram, text: string) {
  await page.keyboard.press('Control+f');
  const field = page.locator('.search-panel input[type=search]');
  await field.fill(text);
  // Not awaited yet: the page has to listen before Enter is pressed, and the promise ends only
  // after that key. Awaiting it here would wait forever.
  const searched = page.evaluate(async () => {
    const pressed = new Promise<number>(resolve =>
      addEventListener('keydown', () => resolve(performance.now()), { capture: true, once: true }),
    );
    // Both times are taken by the page's own clock, so the way between this script and the browser
    // isn't counted.
    const start = await pressed;
    const status = () => document.querySelector('.search-panel [role=status]');
    // Its first frame still shows the search before.
    for (let frame = 0; frame < 2 || status()?.getAttribute('aria-busy') !== 'false'; frame++)
      await new Promise(requestAnimationFrame);
    return { ms: performance.now() - start, status: status()?.textContent ?? '' };
  });
  await field.press('Enter');
  const { ms, status } = await searched;
  // A status without any digit is taken as a search without hits, whose time would say nothing.
  if (!/\d/.test(status)) throw new Error(`« ${text} » was not found: ${status}`);
  return ms;
}

async function inProgram<Result>(file: string, work: (program: OpenedProgram) => Promise<Result>) {
  const program = await openInProgram(file);
  // The result or the error is passed on only once the program has ended and its profile is gone.
  return work(program).finally(program.stop);
}

/**
 * File and word are passed as `$1` and `$2`, with `sh` as `$0`, so a path with spaces needs no
 * quoting of its own.
 */
const grep = (file: string) => runPeer('sh', '-c', `pdftotext "$1" - | grep -ic "$2"`, 'sh', file, WORDS[0]).ms;

export const firstSearch: Row = {
  work: 'first search in 2,400 pages, all hits',
  peer: 'pdftotext and grep',
  unit: 'ms',
  goal: 0.8,
  rounds: 3,
  async start() {
    buildProgram();
    return {
      ours: () => inProgram(LONG_MANUAL, program => searchFor(program, WORDS[0])),
      theirs: () => grep(LONG_MANUAL),
    };
  },
};

export const searchScans: Row = {
  work: 'scans of 126 MB searched',
  peer: 'pdftotext and grep',
  unit: 'ms',
  goal: 1.5,
  rounds: 3,
  async start() {
    buildProgram();
    // Each line holds the word, so a page has 50 hits.
    const lines = (page: number) => Array.from({ length: 50 }, (_, line) => `Page ${page}, line ${line}: ${WORDS[0]}`);
    const file = await scans('searched-scans.pdf', 120, 126, lines);
    return { ours: () => inProgram(file, program => searchFor(program, WORDS[0])), theirs: () => grep(file) };
  },
};

/** What stays: whether the browser has already tidied up would count for more than any search. */
async function megabytesAtRest({ session }: OpenedProgram) {
  let lowest = await pageMegabytes(session);
  // Each new low starts the wait again. If the last one comes after 5 s, the loop ends at about 25
  // s.
  for (let fallen = performance.now(); performance.now() - fallen < REST_MS; ) {
    await sleep(1000);
    const present = await pageMegabytes(session);
    if (present >= lowest) continue;
    lowest = present;
    fallen = performance.now();
  }
  return lowest;
}

export const memoryAfterSearches: Row = {
  work: 'memory of the page after three searches in 2,400 pages',
  peer: 'before them',
  unit: 'MB',
  goal: 1.2,
  rounds: 2,
  async start() {
    buildProgram();
    return {
      theirs: () => inProgram(LONG_MANUAL, megabytesAtRest),
      ours: () =>
        inProgram(LONG_MANUAL, async program => {
          // One after the other in the same page, so that what earlier searches leave behind is
          // counted too.
          for (const word of WORDS) await searchFor(program, word);
          return megabytesAtRest(program);
        }),
    };
  },
};
