/*
 * Checks that memory stays level when one program opens, searches, scrolls, saves and closes
 * documents 100 times. `workForDays` takes figures early and late in that run, and each row
 * compares one part of them. The run is long, so the rows share a single one through `days`. Each
 * step waits for a sign on the page before the next one starts.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { type Program, startProgram } from './longRunning';
import { SHORT_MANUAL } from './material';
import { buildProgram } from './program';
import type { Row } from './row';

const TIMES = 100;
/** How many figures each side gives: those after the 2nd to 5th time, and after the last four. */
const FIGURES = 4;
/**
 * All three must lie in the folder of the short manual, from which they are copied.
 */
const DOCUMENTS = [basename(SHORT_MANUAL), 'R-data.pdf', 'R-intro.pdf'];

type Part = keyof Awaited<ReturnType<Program['memory']>>;

/** One tab, in which a document after the other is opened, searched, looked through, saved and closed. */
async function workForDays() {
  buildProgram();
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const program = await startProgram();
  const memory = { early: [] as Record<Part, number>[], late: [] as Record<Part, number>[] };
  try {
    await program.until(`/Bonjour|Bonsoir/.test(document.body?.innerText)`);
    for (let time = 1; time <= TIMES; time++) {
      // The documents take turns: time 1 opens R-data.pdf, time 2 R-intro.pdf and time 3 the short
      // manual. Four times in a row thus include each of them.
      const name = DOCUMENTS[time % DOCUMENTS.length] as string;
      // A fresh copy replaces the one saved earlier, so each document starts out the same, and the
      // installed manual is never written to.
      copyFileSync(join(dirname(SHORT_MANUAL), name), join(folder, name));
      await openSearchScrollSave(program, join(folder, name));
      // Times 2 to 5. The first is left out, as much is loaded only then.
      if (time > 1 && time <= 1 + FIGURES) memory.early.push(await program.memory());
      // Times 97 to 100.
      if (time > TIMES - FIGURES) memory.late.push(await program.memory());
    }
    return memory;
  } finally {
    await program.stop();
    rmSync(folder, { recursive: true });
  }
}

async function openSearchScrollSave(program: Program, file: string) {
  await program.open(file);
  await program.until(`document.querySelector('.viewer [data-state=drawn]')`);
  await program.control('f');
  // The text goes to whatever has the focus, so the search field must have it first.
  await program.until(`document.activeElement.matches('input')`);
  await program.type('package');
  await program.press('Enter');
  // The backslash is doubled because this is a template string: the page gets `\d`.
  await program.until(`/Résultat \\d+ sur/.test(document.body.innerText)`);
  // Goes from top to bottom in 13 stops of 40 ms. `run` waits for the promise, so the save can't
  // start halfway.
  await program.run(`(async () => {
    const view = document.querySelector('.viewer');
    for (let step = 0; step <= 12; step++) {
      view.scrollTop = (view.scrollHeight * step) / 12;
      await new Promise(resolve => setTimeout(resolve, 40));
    }
  })()`);
  await program.until(`document.querySelector('.viewer [data-state=drawn]')`);
  await program.control('s');
  await program.until(`document.body.innerText.includes('Enregistré')`);
  await program.control('w');
  // The greeting is back once the document is closed, which leaves the program ready for the next
  // one.
  await program.until(`/Bonjour|Bonsoir/.test(document.body.innerText)`);
}

let days: ReturnType<typeof workForDays> | undefined;

/** All rows tell of the same days. */
const levelOf = (part: Part, name: string): Row => ({
  work: `open, search, scroll, save, ${TIMES} times: memory of ${name}`,
  peer: 'after the third time',
  unit: 'MB',
  goal: 1.05,
  rounds: FIGURES - 1,
  async start() {
    // Keeps the promise, not its result, so a row that starts while the run goes on joins it. If
    // the run fails, it fails for each row.
    days ??= workForDays();
    const { early, late } = await days;
    // Each call gives the next figure and begins again after the fourth. A missing figure becomes
    // NaN, not a 0 that would look like a good result.
    const oneByOne = (figures: typeof early) => {
      let next = 0;
      return () => figures[next++ % FIGURES]?.[part] ?? Number.NaN;
    };
    return { ours: oneByOne(late), theirs: oneByOne(early) };
  },
});

export const levelPages = levelOf('pages', 'the pages');
export const levelCore = levelOf('core', 'the core');
export const levelBrowser = levelOf('browser', 'the browser');
