// The main road through the real program, as its user goes it.
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { richPdf } from '../fixtures/richPdf';
import { pdfReaders, protectedByQpdf } from '../pdfReaders';
import { shareProgram, startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/**
 * The document gets a folder of its own inside the temporary one, so a test can rename that
 * folder. read goes to the disk at each call and so shows what is saved at that moment.
 */
function onDisk(bytes: Uint8Array) {
  const folder = join(temporaryFolder(), 'actes');
  const path = join(folder, 'acte.pdf');
  mkdirSync(folder);
  writeFileSync(path, bytes);
  return { folder, path, read: (password?: string) => pdfReaders(readFileSync(path), password) };
}

async function open(path: string, message = 'Ouvert : acte.pdf') {
  const program = await shareProgram(path);
  return { program, page: await program.pageShowing(message) };
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last();
/**
 * Gives back a function, not the texts, so that expect.poll can ask again until they fit.
 */
const texts = (page: Page) => () => page.locator('.viewer-page .textLayer').allInnerTexts();

/** A window that is just coming closes a menu: then it is opened once more. */
const onThumbnail = (page: Page, number: number, entry: string) =>
  vi.waitFor(async () => {
    await page.locator(`.thumb[aria-posinset="${number}"]`).click({ button: 'right' });
    // Not by the pointer: on a busy computer such a click may come and yet be reported as late, and would be repeated.
    const item = page.getByRole('menuitem', { name: entry });
    await item.evaluate(element => (element as HTMLElement).click(), undefined, { timeout: 3000 });
  });

async function givePassword(page: Page, password: string) {
  await page.getByLabel('Mot de passe', { exact: true }).fill(password);
  await page.keyboard.press('Enter');
}

/** For a document that is opened with its attachments. */
async function showThumbnails(page: Page) {
  // The attachments show that the document's panes have settled; F4 pressed earlier could be
  // overtaken by them.
  await page.getByRole('grid', { name: 'Pièces jointes' }).waitFor();
  await page.keyboard.press('F4');
}

test('pages are moved and turned, and saved once their folder is back; links and search follow them', async () => {
  const { folder, path, read } = onDisk(richPdf());
  const { program, page } = await open(path, 'champ(s) à remplir');
  await showThumbnails(page);
  await onThumbnail(page, 2, 'Déplacer au début');
  // After the move, number 2 is the page that was first, A1. It is the one that is turned.
  await onThumbnail(page, 2, 'Pivoter à droite');
  // With the folder renamed, the path leads nowhere and saving must fail. Once it is back, the
  // retry writes the same changes.
  renameSync(folder, `${folder}2`);
  await page.keyboard.press('Control+s');
  await program.pageShowing('Enregistrement impossible');
  renameSync(`${folder}2`, folder);
  await button(page, 'Réessayer').click();
  await program.pageShowing('Enregistré, mais sans se déclarer accessible');
  // Another document takes the file's place behind the program's back. The next save has to ask,
  // and Z must still be on the disk until the answer is given.
  writeFileSync(path, handmade('Z'));
  await page.keyboard.press('Control+s');
  await program.pageShowing('« acte.pdf » a changé entre-temps');
  expect(read().pages()).toEqual(['Z']);
  await button(page, 'Remplacer').click();
  // The message awaited next already came after the first save. The closed dialog shows that the
  // replacement is under way.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await program.pageShowing('Enregistré, mais sans se déclarer accessible');
  expect(read().pages().join()).toMatch(/^A2.*A1/s);
  // Only the second page was turned, so its picture is 417 wide where the first has 625.
  expect([1, 2].map(number => read().picture(number).width)).toEqual([625, 417]);

  await page.keyboard.press('Control+w');
  // The last one: others of the program's journeys have that name too.
  await page
    .getByRole('button', { name: /^acte\.pdf/ })
    .first()
    .click();
  await program.pageShowing('champ(s) à remplir');
  await showThumbnails(page);
  const current = () => page.locator('.thumb.current').getAttribute('aria-posinset');
  // The event goes straight to the link, without the pointer and without the checks that a real
  // click waits for.
  await page.getByRole('link', { name: 'Aller à la page 2' }).first().dispatchEvent('click');
  await expect.poll(current).toBe('2');
  await page.keyboard.press('Control+f');
  // The line break presses Enter and starts the search. Small letters find A2 as well.
  await page.keyboard.type('a2\n');
  await page.getByText('Résultat 1 sur 1').waitFor();
  // data-index counts from 0, unlike the thumbnails, which count from 1. A2 was moved to the
  // front, so its hit lies on index 0.
  await expect.poll(() => page.locator('.viewer-page[data-index="0"] .search-hits > *').count()).toBeGreaterThan(0);
});

test('a document and its changes outlive the process of their tab, and the core', async () => {
  const { folder, path, read } = onDisk(handmade('A B C'));
  // A program of its own, not the shared one, because this test cuts the whole of it off.
  const program = await startProgram({ args: [path] });
  const page = await program.pageShowing('Ouvert : acte.pdf');
  writeFileSync(join(folder, 'plan.pdf'), handmade('A B C'));
  program.launch([join(folder, 'plan.pdf')]);
  await program.crash(await program.pageShowing('Ouvert : plan.pdf'));
  // The library shows nothing any more of a page that has crashed, though it is loaded again.
  await program.pageShowing('Ostrel PDF a rencontré un problème');
  await page.locator('.doc-tab').getByText('plan.pdf').waitFor();

  await onThumbnail(page, 1, 'Déplacer à la fin');
  // Minutes pass as half seconds from the next change of the setting on.
  await page.evaluate(() => {
    // The real function is kept before it is replaced; otherwise the new one would call itself
    // without end.
    const every = setInterval;
    Object.assign(window, { setInterval: (run: () => void, ms: number) => every(run, Math.min(ms, 500)) });
  });
  await page.keyboard.press('Control+k');
  await page.getByRole('tab', { name: 'Fichiers et enregistrement' }).click();
  // Two clicks leave the setting as it was, but each is a change, and so the timer is set anew
  // with the short interval.
  await page.getByRole('checkbox', { name: 'Garder une copie de récupération' }).dblclick();
  // The copy must be on the disk before anything is crashed, as the restart below can offer only
  // what was kept.
  await expect.poll(program.recoveryCopies).toHaveLength(1);

  await program.crash(page);
  await expect.poll(program.journal).toMatch(/onglet 1. Interface rechargée/);
  await program.cutOff();

  // The same profile, because that is where the next start finds the copy and the sign of the
  // abrupt end.
  const next = await startProgram({ profile: program.profile });
  const offering = await next.pageShowing('Récupération automatique');
  await offering.getByRole('dialog').getByRole('button', { name: 'Ouvrir' }).click();
  await next.pageShowing('Document récupéré : acte.pdf');
  await next.pageShowing('Ostrel PDF s’est arrêté brutalement la dernière fois');
  // Recovery alone does not touch the file: the old order stays until Control+S, which also
  // removes the copy.
  expect(read().pages()).toEqual(['A', 'B', 'C']);
  await offering.keyboard.press('Control+s');
  await expect.poll(next.recoveryCopies).toEqual([]);
  expect(read().pages()).toEqual(['B', 'C', 'A']);
});

test('documents whose pages the browser has closed are back in their tabs, with what was changed last', async () => {
  const { folder, path, read } = onDisk(handmade('A B C'));
  const other = join(folder, 'bail.pdf');
  writeFileSync(other, handmade('A B C'));
  const program = await shareProgram(other, path);
  const pages = [
    await program.pageShowing('Ouvert : bail.pdf'),
    await program.pageShowing('Ouvert : acte.pdf'),
  ] as const;
  // Only this document is changed. So bail.pdf is merely opened again later, while acte.pdf is
  // recovered from its copy.
  await onThumbnail(pages[1], 1, 'Déplacer à la fin');
  await expect
    .poll(async () => {
      // The keyboard goes to the browser's menu.
      await pages[1].evaluate(() => dispatchEvent(new Event('blur')));
      return program.recoveryCopies();
    })
    .toHaveLength(1);

  await Promise.all(pages.map(page => page.close()));
  await program.pageShowing('« bail.pdf » est de nouveau ouvert');
  const page = await program.pageShowing('Document récupéré : acte.pdf');
  const { tabs } = (await page.evaluate(() => window.desktop?.tabsList())) ?? {};
  // The tabs come back in their old order, whichever page was ready first.
  expect(tabs?.map(({ title }) => title)).toEqual(['bail.pdf', 'acte.pdf']);
  await page.keyboard.press('Control+s');
  await expect.poll(program.recoveryCopies).toEqual([]);
  expect(read().pages()).toEqual(['B', 'C', 'A']);
});

test('a password is asked until it is right; the owner’s lifts the restrictions in the next tab too', async () => {
  // The document may be read with the reader's password but not modified, so moving a page needs
  // the owner's.
  const { folder, path } = onDisk(protectedByQpdf(handmade('A B'), 'lecteur', ['256', '--modify=none']));
  const program = await startProgram({ args: [path] });
  const page = await program.pageShowing('« acte.pdf » est protégé');
  await givePassword(page, 'faux');
  await program.pageShowing('Mot de passe incorrect.');
  await givePassword(page, 'owner');
  await program.pageShowing('Ouvert : acte.pdf');

  writeFileSync(join(folder, 'copie.pdf'), readFileSync(path));
  program.launch([join(folder, 'copie.pdf')]);
  const other = await program.pageShowing('« copie.pdf » est protégé');
  // Only the reader's password is given here, yet the page can be moved: the owner's, given in the
  // first tab, counts for this copy too.
  await givePassword(other, 'lecteur');
  await onThumbnail(other, 1, 'Déplacer à la fin');
  await expect.poll(texts(other)).toEqual(['B', 'A']);
});

test('a second window of a document follows its changes, makes none, and goes with it', async () => {
  const { program, page } = await open(onDisk(handmade('A B')).path);
  await page.evaluate(() => window.desktop?.followOpen());
  const follower = await program.pageShowing('Fenêtre 2 de ce document');
  await onThumbnail(page, 1, 'Déplacer à la fin');
  await expect.poll(texts(follower)).toEqual(['B', 'A']);

  await follower.locator('.thumb').first().click();
  // The second window answers with a message instead of deleting. That both pages are there after
  // the undo below confirms it.
  await follower.keyboard.press('Delete');
  await follower.locator('.status-message').getByText('fenêtre d’origine').waitFor();
  await page.keyboard.press('Control+z');
  await expect.poll(texts(follower)).toEqual(['A', 'B']);
  // The wait for the closing is set up before the keys are pressed, so the event cannot be missed.
  await Promise.all([follower.waitForEvent('close'), page.keyboard.press('Control+w')]);
});

test('what one types on after Ctrl+S in the advanced editor joins the same paragraph, and the file with the next one', async () => {
  const { path, read } = onDisk(handmade('Lettre'));
  const { page } = await open(path);
  const { keyboard } = page;
  await page.getByRole('tab', { name: 'Édition', exact: true }).click();
  await button(page, 'Rendre éditable').click();
  await button(page, 'Convertir').click();
  await page.locator('.advanced-paragraphs').waitFor();
  await keyboard.press('Enter');
  await page.locator('.typed-paragraph[contenteditable]').waitFor();
  await keyboard.press('End');
  // Nothing waits for a save to end before the next words are typed, so typing and saving may
  // overlap. The paragraph must stay open through all of it.
  for (const typed of [' une', ' deux', ' trois']) {
    await keyboard.type(typed);
    await keyboard.press('Control+s');
  }
  // Polled, since the last save may still be running when the loop is over.
  await expect.poll(() => read().pages().join()).toContain('Lettre une deux trois');
});
