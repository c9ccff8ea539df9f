/*
 * Opens the manual with F1 from a dialog and uses it as a reader would: contents, going back,
 * search and links. Titles are taken from the sources of the manual and the number of hits from
 * the text of the built PDF, so the test follows changes to the wording. A link to the web must go
 * to the system's opener while the manual stays where it is.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

const project = join(import.meta.dirname, '../..');
/**
 * The heading must be at the very start of the source file, as the pattern has no multiline flag.
 */
const titleOf = (section: string) => /^# (.+)/.exec(readFileSync(join(project, `docs/fr/${section}.md`), 'utf8'))?.[1];

test('F1 opens the manual at the section of a dialog; keys search it, and its links to the web open outside', async () => {
  const folder = temporaryFolder();
  const opened = join(folder, 'opened.txt');
  // A script named like the system's opener writes each address it is given to a file. Its folder
  // comes first in PATH, and the variable must be set before the program starts, which takes over
  // the environment at that moment.
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> '${opened}'\n`, { mode: 0o755 });
  vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
  onTestFinished(() => void vi.unstubAllEnvs());
  const program = await startProgram();
  const tab = program.firstPage();
  await tab.keyboard.press('Control+Shift+F');
  await tab.getByRole('dialog', { name: 'Rechercher dans des PDF' }).getByRole('combobox').first().focus();
  await tab.keyboard.press('F1');

  // The window of the manual appears some time after the key. The rejection makes waitFor try
  // again until it is there.
  const manual = await vi.waitFor(() => {
    const found = program.pages().find(page => page.url().includes('manual/manual'));
    return found ?? Promise.reject(new Error('no manual'));
  });
  /** How far below the upper edge of the view a title stands on its page. */
  const placeOf = async (section: string) => {
    const title = manual.locator('.textLayer').getByText(titleOf(section) ?? '', { exact: true });
    const [view, place] = await Promise.all([manual.locator('#viewer').boundingBox(), title.last().boundingBox()]);
    return place && view && Math.round(place.y - view.y);
  };
  const showsTitle = (section: string) => expect.poll(() => placeOf(section)).toSatisfy(top => top > 0 && top < 40);
  await showsTitle('s-rechercher-pdf');
  await manual.locator('#contents').getByText('Zoom', { exact: true }).click();
  await showsTitle('s-zoom');
  await manual.keyboard.press('Alt+ArrowLeft');
  await showsTitle('s-rechercher-pdf');

  // Every occurrence counts in either case, and the search in the manual must arrive at the same
  // total.
  const text = execFileSync('pdftotext', [join(project, 'dist/resources/manuel.pdf'), '-'], { encoding: 'utf8' });
  const total = text.match(/document/gi)?.length;
  const hit = () => manual.locator('#count').textContent();
  await manual.keyboard.press('Control+f');
  await manual.keyboard.type('document');
  await expect.poll(hit).toMatch(new RegExp(`^\\d+ / ${total}$`));
  // Which hit comes first depends on where the manual is open, so its number is read and only the
  // steps to the next and back are checked.
  const first = Number.parseInt((await hit()) ?? '', 10);
  await manual.keyboard.press('Enter');
  await expect.poll(hit).toBe(`${first + 1} / ${total}`);
  await manual.keyboard.press('Shift+Enter');
  await expect.poll(hit).toBe(`${first} / ${total}`);
  await manual.keyboard.press('Escape');

  await manual
    .getByRole('link', { name: titleOf('s-langues-ocr'), exact: true })
    .first()
    .click();
  await manual.locator('.annotationLayer a[href^="https://github.com"]').first().click();
  await expect.poll(() => existsSync(opened) && readFileSync(opened, 'utf8')).toContain('https://github.com/');
  expect(manual.url()).toContain('manual/manual');
  await manual.keyboard.press('Escape');
  await expect.poll(() => program.pages().includes(manual)).toBe(false);
});
