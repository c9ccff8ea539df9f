/*
 * Fills in a long form by keyboard, in the program and in a page of plain HTML inputs, and times
 * it. `fillIn` does the typing for both, so the keys are the same and only the page differs. One
 * row compares the whole time, the other takes the slowest single key of a shorter run. The HTML
 * is laid out from the same list of fields that the PDF is made from.
 */
import { readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { startBrowser } from '../../../test/servePage';
import { browserPath } from '../files';
import { NOTICED_MS, timeKeys } from './keyTimes';
import { FIELDS, KEYS, longForm, sizeOf } from './longForm';
import { runPeer } from './processes';
import { buildProgram, openInProgram } from './program';
import type { Row } from './row';

/** In dots for an inch: the pages of the program are about as wide. */
const RESOLUTION = 96;
const POINTS_PER_INCH = 72;
/** That of the unseen program. */
const WINDOW = { width: 1920, height: 1040 };
/** A form is short: the program has read it all by then. */
const REST_MS = 3000;
/** Two pages, of which one is turned. */
const SOME_FIELDS = 120;

/** Fills in the fields, one after the other, as fast as the page takes the keys. */
async function fillIn(page: Page, count = FIELDS.length) {
  // Has to come before the first key, since only keys from then on are followed.
  const longestKey = await timeKeys(page);
  const start = performance.now();
  for (const { kind } of FIELDS.slice(0, count)) {
    // Sums are disabled, so Tab has already passed over them. Keys sent for them would land in the
    // next field.
    if (kind === 'sum') continue;
    for (const key of KEYS[kind]) await page.keyboard.press(key === ' ' ? 'Space' : key);
    // Relies on the focus going through the fields in the order of `FIELDS`.
    await page.keyboard.press('Tab');
  }
  // Taken before `longestKey`, which itself waits a while for late figures.
  const ms = performance.now() - start;
  return { ms, longest: await longestKey() };
}

async function inProgram(count?: number) {
  // Each call starts a new program, so no round finds a form that is already filled in.
  const program = await openInProgram(await longForm(), REST_MS);
  try {
    const { page } = program;
    await page.locator('[data-at="0"]').first().focus();
    // Without a count, `fillIn` takes its default, which is all fields.
    const times = await fillIn(page, count);
    // The sum of a page follows its numbers.
    if (!(await page.locator('.viewer .field-control:disabled').first().inputValue()))
      throw new Error('the form was not filled in');
    return times;
  } finally {
    // Also runs when the filling fails, so that no program is left behind.
    await program.stop();
  }
}

/** The same fields as plain HTML, over pictures of the pages. */
async function plainForm() {
  const pictures = join(tmpdir(), `ostrel-form-${process.pid}`);
  // Writes one picture for each page, numbered from 1. With five pages the numbers have one digit,
  // which the reading below relies on.
  runPeer('pdftoppm', '-png', '-r', String(RESOLUTION), await longForm(), pictures);
  // From points to pixels: 96 / 72 makes a width of 595 points 793.3 pixels.
  const scale = RESOLUTION / POINTS_PER_INCH;
  const box = ([width, height]: readonly [number, number]) => `width:${width * scale}px;height:${height * scale}px`;
  // The last field lies on the last page, so its page number plus one is the number of pages.
  const pages = Array.from({ length: (FIELDS.at(-1)?.page ?? 0) + 1 }, (_, index) => {
    const picture = readFileSync(`${pictures}-${index + 1}.png`).toString('base64');
    const fields = FIELDS.filter(({ page }) => page === index).map(({ kind, place }) => {
      // The places are those of the page as it is seen, so turned pages need no other reckoning
      // here.
      const { left, top, width, height } = place;
      const style = `style="left:${left * scale}px;top:${top * scale}px;${box([width, height])}"`;
      if (kind === 'box') return `<input type="checkbox" ${style}>`;
      // The options begin with different letters, so that the keys for a choice can pick one, as
      // they do in the program.
      if (kind === 'choice')
        return `<select ${style}><option><option>Allemagne<option>Belgique<option>Espagne</select>`;
      return `<input ${style} ${kind === 'sum' ? 'disabled' : ''}>`;
    });
    return `<div style="${box(sizeOf(index))}"><img src="data:image/png;base64,${picture}">${fields.join('')}</div>`;
  });
  const style =
    'div{position:relative;margin:12px auto}img,input,select{position:absolute;box-sizing:border-box;margin:0}';
  return `<!doctype html><style>${style}</style>${pages.join('')}`;
}

export const formTyping: Row = {
  work: 'two letters and Tab in a form of 300 fields',
  peer: 'plain HTML inputs',
  unit: 'ms',
  goal: 1.5,
  rounds: 2,
  async start() {
    buildProgram();
    const html = await plainForm();
    const browser = await startBrowser(browserPath());
    return {
      ours: async () => (await inProgram()).ms,
      async theirs() {
        // A new page for each round has empty inputs. The browser stays the same.
        const page = await browser.newPage({ viewport: WINDOW });
        await page.setContent(html);
        await page.locator('input').first().focus();
        const { ms } = await fillIn(page);
        await page.close();
        return ms;
      },
      stop: () => browser.close(),
    };
  },
};

export const formKeys: Row = {
  work: 'the slowest of these keys, until the next picture',
  peer: 'what nobody notices',
  unit: 'ms',
  goal: 1,
  rounds: 3,
  async start() {
    buildProgram();
    // The peer runs nothing: its figure is a fixed 50 ms. The 120 fields fill pages 0 and 1, the
    // second of which is turned.
    return { ours: async () => (await inProgram(SOME_FIELDS)).longest, theirs: () => NOTICED_MS };
  },
};
