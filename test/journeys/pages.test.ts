/*
 * Runs the program with several tabs and windows, and checks what they share: the question before
 * closing, the theme, the language, the recent documents and pages on their way from one window to
 * another. Tests that end the program or need a profile of their own start one, while the others
 * use the shared one. Messages go through window.desktop to the core, and their order matters
 * wherever one page waits for what another does.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { emptyPdf } from '../fixtures/pdf';
import { type Program, shareProgram, startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** Opens a document in a new tab, from a page that is there. */
async function openTab(program: Program, from: Page, name: string, mode: 'tabs' | 'windows' = 'tabs') {
  // The bytes travel into the browser as a plain array of numbers and become a Uint8Array again
  // there.
  await from.evaluate(
    ({ name, bytes, mode }) => window.desktop?.openElsewhere([[{ name, bytes: Uint8Array.from(bytes) }]], mode),
    { name, bytes: [...emptyPdf()], mode },
  );
  return program.pageShowing(name);
}
const reportUnsaved = (page: Page, title: string) =>
  page.evaluate(title => window.desktop?.setDirty(true, title, true, undefined), title);

test('a window with unsaved changes asks before it closes, in the theme chosen last, and stays when the answer is no', async () => {
  const program = await startProgram();
  const first = program.firstPage();
  const second = await openTab(program, first, 'plan.pdf');
  await first.evaluate(() => localStorage.setItem('quorvin-pdf.theme', 'darkGray'));
  const titleColor = () => second.locator('meta[name=theme-color]').getAttribute('content');
  // The first page wrote the theme into localStorage and the colour is read in the second, so the
  // change has to travel between them first.
  await expect.poll(titleColor).toBe('#262626');
  await reportUnsaved(first, 'rapport.pdf');
  await reportUnsaved(second, 'plan.pdf');

  const message = '2 documents contiennent des modifications non enregistrées.';
  await second.keyboard.press('Control+q');
  const question = await program.pageShowing(message);
  expect(await question.locator('html').evaluate(html => getComputedStyle(html).backgroundColor)).toBe(
    'rgb(64, 64, 64)',
  );
  await program.answer(message, 'Annuler');

  await program.askToClose(second);
  await program.answer(message, 'Annuler');
  // The list holds the other document but not that of the page which asks. That it is still there
  // and unsaved shows that neither refusal closed it.
  expect(await first.evaluate(() => window.desktop?.openDocuments())).toMatchObject([
    { title: 'plan.pdf', dirty: true },
  ]);

  await program.askToClose(second);
  await program.answer(message, 'Quitter sans enregistrer');
  // Code 0 and no signal, the pair that Node gives for a process that ended by itself.
  expect(await program.core.ended).toEqual([0, null]);
});

test('when the process of one tab ends, the others answer', async () => {
  const program = await shareProgram();
  const first = program.firstPage();
  const second = await openTab(program, first, 'plan.pdf');
  // Waiting starts before the crash is caused; the event could otherwise pass unheard.
  await Promise.all([second.waitForEvent('crash'), program.crash(second)]);
  // The crashed tab is still listed beside the one that answers.
  expect(await first.evaluate(() => window.desktop?.tabsList())).toMatchObject({ tabs: [{}, {}] });
});

test('once a page has chosen German, tabs and the questions of the core are German from the next start on', async () => {
  const profile = temporaryFolder();
  const speaks = async (language: string, question: string, answer: string) => {
    const program = await startProgram({ profile });
    const first = program.firstPage();
    // Written in each run, yet the first one still speaks French: the choice counts from the next
    // start on the same profile.
    await first.evaluate(() => localStorage.setItem('ostrel.langue', 'de'));
    const second = await openTab(program, first, 'Plan.pdf');
    for (const page of [first, second]) expect(await page.locator('html').getAttribute('lang')).toBe(language);
    await reportUnsaved(second, 'Plan.pdf');
    await program.askToClose(second);
    await program.answer(question, answer);
    return program;
  };
  const program = await speaks('fr', '« Plan.pdf » contient des modifications non enregistrées', 'Annuler');
  // The first run was answered with Annuler and is still open. It has to end before another one
  // starts on its profile.
  await program.core.stop();
  await speaks('de', '„Plan.pdf“ enthält nicht gespeicherte Änderungen', 'Abbrechen');
});

test('two windows share the recent documents, and pages go from one to the other', async () => {
  const program = await shareProgram();
  const first = program.firstPage();
  const second = await openTab(program, first, 'plan.pdf', 'windows');

  await Promise.all(
    [first, second].map((page, index) =>
      page.evaluate(async index => {
        const { desktop } = window;
        // Documents such as plan.pdf may be in the shared list too, so just names of two digits
        // are counted: 00 to 09 from one window, 10 to 19 from the other.
        const ours = (list: { name: string }[]) => list.filter(({ name }) => /^\d\d\.pdf$/.test(name));
        // Listens before the first change is sent, so that the moment when all 20 are there can't
        // be missed.
        const both = new Promise<void>(resolve =>
          desktop?.onRecentsChange(list => ours(list).length === 20 && resolve()),
        );
        for (let number = 0; number < 10; number++) {
          const name = `${index}${number}.pdf`;
          // Not awaited, so the changes of both windows reach the core mixed with one another.
          void desktop?.recentsChange({ kind: 'remember', name, location: `/${name}`, date: '' }, 50);
        }
        await both;
      }, index),
    ),
  );
  const recents = readFileSync(join(program.profile, 'recents.json'), 'utf8');
  // All 20 are in the file as well, so neither window has overwritten what the other one added.
  expect(recents.match(/"\/\d\d\.pdf"/g)).toHaveLength(20);

  const asked = second.evaluate(async () => {
    const bytes = await window.desktop?.pageClipGet('drag');
    await window.desktop?.pageClipDone('drag', true);
    // Length and last byte show that the end has arrived too, without sending 5 million numbers
    // back to the test.
    return [bytes?.length, bytes?.at(-1)];
  });
  // Answered after the core has heard the request before it.
  await second.evaluate(() => window.desktop?.tabsList());
  const outcome = first.evaluate(async () => {
    await window.desktop?.pageClipPut('drag', new Uint8Array(5_000_000).fill(7), []);
    return window.desktop?.pageClipOutcome('drag');
  });
  // The second window said true when it was done, and this reaches the first one as the outcome
  // 'move'.
  expect(await Promise.all([asked, outcome])).toEqual([[5_000_000, 7], 'move']);
  await Promise.all([second.waitForEvent('close'), program.askToClose(second)]);
});
