/*
 * Checks the ways in which a document reaches the program: named at launch, passed on by a later
 * launch, dropped on a page, or typed in the file dialog. Real files in temporary folders are
 * used, and relative names are resolved against the folder given with the launch. Tabs open at
 * their own pace, so their titles are polled and sorted before they are compared.
 */
import { readdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { dropFiles } from '../dropFiles';
import { handmade } from '../fixtures/handmade';
import { emptyPdf } from '../fixtures/pdf';
import { protectedByQpdf } from '../pdfReaders';
import { clickToClose, shareProgram, startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/**
 * Each call makes a new folder, so files from separate calls share no path even when their names
 * are equal.
 */
function folderWith(...names: string[]) {
  const folder = temporaryFolder();
  for (const name of names) writeFileSync(join(folder, name), emptyPdf());
  return folder;
}

test('each file given at launch is shown in a tab of its own, and again when it is asked for; one that is missing or locked is reported', async () => {
  const folder = folderWith('été.pdf');
  writeFileSync(join(folder, 'rapport.pdf'), handmade('Bonjour'));
  writeFileSync(join(folder, 'secret.pdf'), protectedByQpdf(emptyPdf(), 'user', ['256']));
  const program = await startProgram({ args: ['rapport.pdf', 'absent.pdf', 'été.pdf', 'secret.pdf'], folder });
  // The missing file is reported in a dialog, which is answered before the tabs are looked at.
  await program.answer('« absent.pdf » est introuvable', 'OK');
  await program.pageShowing('secret.pdf');
  // Not by what the status bar says: it keeps no message for long.
  const tabOf = (page: Page) =>
    page.evaluate(async () => (await window.desktop?.tabsList())?.tabs.find(({ active }) => active)?.title);
  // Promise.all keeps the order of the pages, so an index in this list of titles is also the index
  // of the page.
  const tabs = () => Promise.all(program.pages().map(tabOf));
  // Three tabs come from four arguments: the locked file has one, the missing file has none. The
  // default sort goes by character code, which puts é after s.
  await expect.poll(async () => (await tabs()).toSorted()).toEqual(['rapport.pdf', 'secret.pdf', 'été.pdf']);
  const first = program.pages()[(await tabs()).indexOf('rapport.pdf')] as Page;
  // The browser installs the program as an app, and leaves nothing where the user stands.
  expect(readdirSync(folder)).toHaveLength(3);

  // The first tab is brought to the front before its text is awaited there.
  await first.evaluate(async () => window.desktop?.activateTab((await window.desktop.tabsList()).tabs[0]?.id ?? 0));
  await first.locator('.viewer [data-state=drawn]').getByText('Bonjour').waitFor();

  // The link's target is relative to the folder in which the link stands, so it leads to the same
  // file as rapport.pdf.
  symlinkSync('rapport.pdf', join(folder, 'lien.pdf'));
  // Four names lead to three files that are already open. The number of pages must stay at three,
  // so neither the link nor the locked file may open a second tab.
  program.launch(['lien.pdf', 'été.pdf', 'secret.pdf', 'rapport.pdf'], folder);
  for (const name of ['rapport.pdf', 'été.pdf']) await program.pageShowing(`Déjà ouvert : ${name}`);
  expect(program.pages()).toHaveLength(3);
});

test('a dropped PDF opens with its place on disk, is announced and noted in the journal; another file is named', async () => {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'film.mp4'), '');
  writeFileSync(join(folder, 'rapport.pdf'), handmade('Un Deux'));
  const program = await shareProgram();
  const page = program.firstPage();
  await dropFiles(
    page,
    ['film.mp4', 'rapport.pdf'].map(name => join(folder, name)),
  );
  // The dialog names the file that was refused; the PDF dropped along with it must open all the
  // same.
  await program.answer('« film.mp4 » n’est pas ouvert', 'OK');
  await page.getByRole('status').getByText('Document rapport.pdf ouvert : 2 pages.').waitFor();
  await page.getByRole('navigation', { name: 'Volets' }).getByRole('button').first().click({ button: 'right' });
  expect(await page.getByRole('menuitemcheckbox', { name: 'Barre propre à ce document' }).isEnabled()).toBe(true);
  await page.keyboard.press('Escape');

  await page.getByRole('tab', { name: 'Aide' }).click();
  await page.getByRole('button', { name: 'Journal et rapport' }).click();
  // The text ends after "1." so that any minor PDF version passes.
  expect(await page.getByRole('dialog').getByRole('textbox').inputValue()).toContain('[document] 2 page(s) · PDF 1.');
});

test('launches at once open a tab each, their paths counted from their own folders', async () => {
  const names = ['a.pdf', 'b.pdf', 'c.pdf'];
  const program = await shareProgram();
  // All three launches start before one is awaited, and each has its own folder. Resolved against
  // another launch's folder, the bare name would find no file.
  const launches = names.map(name => program.launch([name], folderWith(name)));
  for (const { ended } of launches) expect(await ended).toEqual([0, null]);
  const tabs = () => program.firstPage().evaluate(() => window.desktop?.tabsList());
  // The whole list is compared, so an extra tab or a file opened twice would fail as well.
  await expect.poll(async () => (await tabs())?.tabs.map(tab => tab.title).toSorted()).toEqual(names);
});

test('a file opened while the program ends starts it anew', async () => {
  const program = await startProgram();
  const folder = folderWith('tardif.pdf');
  // The order sets up the situation: the browser is frozen first, then the core process is killed,
  // and the next start uses the same profile, so that it meets what the first run left there.
  await program.freezeBrowser();
  program.core.process.kill();
  const next = await startProgram({ args: ['tardif.pdf'], folder, profile: program.profile });
  await next.pageShowing('tardif.pdf');
});

test('the file dialog takes a path that is typed while its list has the keyboard, of a drive and of a server too', async () => {
  const program = await shareProgram();
  await program.firstPage().keyboard.press('Control+o');
  const picker = await program.fileDialog();
  const name = picker.getByRole('textbox', { name: 'Nom du fichier :' });
  for (const path of ['C:\\Avis\\a.pdf', '\\\\serveur\\commun\\a.pdf', '/avis/a.pdf']) {
    // The list takes the keyboard again before each path, so the first character typed arrives
    // there and not in the name field.
    await picker.getByRole('grid').focus();
    await picker.keyboard.type(path);
    // An exact match shows that no first character is lost and that a new path replaces the one
    // before it instead of being added to it. The doubled backslashes are escapes: the second path
    // begins with two.
    expect(await name.inputValue()).toBe(path);
  }
  await clickToClose(picker.getByRole('button', { name: 'Annuler' }));
});
