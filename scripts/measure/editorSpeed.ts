// Times the advanced editor in the built program: how soon it is there, each letter that is typed, a text replaced throughout
// beside pdftotext, its end, and the memory of its page after ten times.
//   npm run build && npm run measure -- editorSpeed [--page 1] [--replace the] [--rounds 10] FILE…
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFileSync, existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { type Browser, chromium, type Page } from 'playwright-core';
import { summary, tasksDuring } from './pageTasks';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    page: { type: 'string', default: '1' },
    replace: { type: 'string', default: 'the' },
    rounds: { type: 'string', default: '10' },
  },
});
const PATIENCE = 300_000;
const SENTENCE = 'Une phrase tapée par un agent. ';

// Each file gets a folder, a copy, a profile and a program of its own, and the files run one after
// the other, so that no run slows the next and the editor never has the original file open.
for (const file of positionals) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const copy = join(folder, basename(file));
  copyFileSync(file, copy);
  const core = spawn(process.execPath, [join(import.meta.dirname, '../main/index.js'), copy], {
    env: { ...process.env, OSTREL_PROFILE: join(folder, 'profile'), OSTREL_HEADLESS: '1' },
    stdio: 'ignore',
  });
  // Listens before anything is awaited. If the program ended during the measurement and nobody
  // listened yet, the wait in `finally` would never finish.
  const ended = once(core, 'exit');
  try {
    console.log(basename(file), await measure(await joinBrowser(join(folder, 'profile')), copy));
  } finally {
    core.kill();
    await ended;
    // The browser ends a little later, and writes until then.
    rmSync(folder, { recursive: true, maxRetries: 20, retryDelay: 500 });
  }
}

/**
 * Chromium writes the port it listens on as the first line of this file, so its appearance is the
 * sign to connect. If it is still absent when the patience runs out, reading it throws and the
 * caller cleans up.
 */
async function joinBrowser(profile: string) {
  const port = join(profile, 'navigateur/DevToolsActivePort');
  for (const end = Date.now() + PATIENCE; !existsSync(port) && Date.now() < end; ) await sleep(50);
  await sleep(1000);
  return chromium.connectOverCDP(`http://127.0.0.1:${readFileSync(port, 'utf8').split('\n')[0]}`);
}

async function measure(browser: Browser, file: string) {
  const [context] = browser.contexts();
  const shownTab = () => context?.pages().find(page => page.url().includes('interface.html'));
  for (const end = Date.now() + PATIENCE; !shownTab() && Date.now() < end; ) await sleep(50);
  const page = shownTab();
  if (!page) throw new Error('the program shows no tab');
  page.setDefaultTimeout(PATIENCE);
  const { keyboard } = page;
  const editor = page.locator('.advanced-editor');
  // `exact` and `first` keep Playwright from failing on several matches; `within` narrows the
  // search to the editor where the name alone isn't enough.
  const press = (name: string, within: Page | typeof editor = page) =>
    within.getByRole('button', { name, exact: true }).first().click();
  const firstPage = '.viewer-page > [data-state=drawn]';
  await page.waitForSelector(firstPage);
  // The page's own clock, which starts with its loading and not with the start of the program.
  const viewer = await page.evaluate(() => performance.now());
  await page
    .getByText(`Ouvert : ${basename(file)}`)
    .first()
    .waitFor();
  await page.getByRole('spinbutton', { name: 'Page' }).fill(values.page);
  await keyboard.press('Enter');

  // Both times count from the confirmed conversion, so the second includes the first: 800 ms until
  // a page is drawn and 300 more until its paragraphs are there give [800, 1100].
  async function open() {
    await press('Rendre éditable');
    await press('Convertir');
    const start = performance.now();
    await editor.locator(firstPage).first().waitFor();
    const shown = performance.now() - start;
    await editor.locator('.advanced-paragraphs').first().waitFor();
    return [shown, performance.now() - start].map(Math.round);
  }

  const opened = await open();
  const typing: number[] = [];
  const memory: string[] = [];
  // Round 0 uses the editor that was opened for `opened`. Each round ends by abandoning it, so the
  // later ones open it again, as does the replacement after the loop.
  for (let round = 0; round < Number(values.rounds); round++) {
    if (round) await open();
    const { x = 0, y = 0, width = 0, height = 0 } = (await editor.locator('.viewer').boundingBox()) ?? {};
    await page.mouse.click(x + width / 2, y + height / 2);
    await editor.locator('.typed-paragraph[contenteditable]').waitFor();
    // What is loaded for the first letters is no part of typing.
    await keyboard.type(SENTENCE, { delay: 20 });
    typing.push(...(await tasksDuring(browser, page, () => keyboard.type(SENTENCE, { delay: 60 }))));
    await press('Abandonner', editor);
    // The first button only asks, and the dialog confirms. Waiting until the editor is detached
    // makes the heap below that of a page without it, so growth from round to round is what stays
    // behind.
    await page.getByRole('alertdialog').getByRole('button', { name: 'Abandonner' }).click();
    await editor.waitFor({ state: 'detached' });
    memory.push(await heap(page));
  }

  await open();
  await keyboard.press('Control+h');
  await page.getByRole('textbox', { name: 'Rechercher' }).fill(values.replace);
  await page.getByLabel('Remplacer par').fill('XYZ');
  // Reads the same copy and throws its text away, so this is the time of a whole process, its
  // start included.
  const pdftotext = await timed(() => execFileSync('pdftotext', [file, '/dev/null'], { stdio: 'ignore' }));
  let replaced = 0;
  // Two measures of one action: `tasksDuring` answers with the tasks of the page, and the elapsed
  // time gets out through `replaced`.
  const replacing = await tasksDuring(browser, page, async () => {
    replaced = await timed(async () => {
      await press('Remplacer tout');
      await page.getByText(/remplacement\(s\)\./).waitFor();
    });
  });
  await keyboard.press('Escape');
  const finished = await timed(async () => {
    await press('Fichier', editor);
    await editor.waitFor({ state: 'detached' });
  });
  await browser.close();
  return {
    'first page in the viewer, ms': Math.round(viewer),
    'in the editor: shown, editable, ms': opened,
    typing: summary(typing),
    'replaced throughout, ms': replaced,
    'pdftotext, ms': pdftotext,
    'while replacing': summary(replacing),
    'taken over, ms': finished,
    'heap after each round, MB': memory.join(' '),
  };
}

/**
 * Takes work that is synchronous too, such as `execFileSync`, since awaiting a plain value does no
 * harm.
 */
async function timed(work: () => unknown) {
  const start = performance.now();
  await work();
  return Math.round(performance.now() - start);
}

/**
 * Collects garbage first, so that only what is still held counts. A heap of 52,428,800 bytes gives
 * "50". The session is detached, as every round opens another.
 */
async function heap(page: Page) {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return (usedSize / 1024 ** 2).toFixed(0);
}
