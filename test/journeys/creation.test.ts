// What becomes of files that are no PDF. None of it needs another program than the browser.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { pngFile } from '../../src/core/pdf/pngFile';
import { dropFiles } from '../dropFiles';
import { handmade } from '../fixtures/handmade';
import { xpsFile } from '../fixtures/xps';
import { type Program, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/**
 * The empty line ends the headers. The charset among them says how the Polish letters of the body
 * are to be read.
 */
const MAIL =
  'From: Zofia <zofia@exemple.pl>\nSubject: Devis\nContent-Type: text/plain; charset=utf-8\n\nDo widzenia, Łódź';
/**
 * The order counts: the files are dropped in it, and the last test takes the first one as its
 * picture. The old Word document is really a PDF of two pages under another extension, so no word
 * processor is needed to read it.
 */
const FILES: Record<string, string | Uint8Array> = {
  'photo.png': pngFile(3, 2, { bytes: new Uint8Array(18), count: 3 }),
  'Message.eml': MAIL,
  'Page.html': '<h1>Mairie de Kraków</h1>',
  'Plan.xps': xpsFile(['<Path Data="M 10,10 L 90,10 90,90 Z" Fill="#FF0000"/>']),
  'Ancien.doc': handmade('Un Deux'),
};

function writeFiles() {
  const folder = temporaryFolder();
  // Object.entries keeps the order in which these names were written down.
  return Object.entries(FILES).map(([name, content]) => {
    const path = join(folder, name);
    writeFileSync(path, content);
    return path;
  });
}

/** It was made of other files: the program asks before it is lost. */
async function closeUnsaved(program: Program, page: Page) {
  await page.keyboard.press('Control+w');
  await program.answer('avant de fermer', 'Ne pas enregistrer');
}

test('files of all kinds that are dropped together become one document, in which a bookmark leads to each', async () => {
  const program = await shareProgram();
  const page = program.firstPage();
  await dropFiles(page, writeFiles());
  await page.getByRole('button', { name: 'Un seul PDF (réunis dans l’ordre)' }).click();
  await page.getByText('5 fichier(s) converti(s) en PDF et réunis').waitFor();
  // One page for each of the first four files, and two for the last.
  await page.getByText('6 page(s)').waitFor();

  await page.getByRole('button', { name: 'Signets' }).click();
  // Bookmarks bear the names of the files without their extensions. The last one must lead to the
  // first page of its file, which reads "Un", and not to the second.
  for (const [bookmark, text] of [
    ['Message', 'Do widzenia, Łódź'],
    ['Page', 'Mairie de Kraków'],
    ['Ancien', 'Un'],
  ] as const) {
    await page.getByRole('treeitem', { name: bookmark }).click();
    // The search is limited to drawn pages of the viewer, so that the same words in a panel or on
    // a page still to be drawn do not count.
    await page.locator('.viewer [data-state=drawn]').getByText(text, { exact: true }).waitFor();
  }
  await closeUnsaved(program, page);
});

test('the text of the clipboard becomes a document, in any language', async () => {
  const program = await shareProgram();
  const page = program.firstPage();
  // Several of these letters lie outside Latin-1, so the page needs a font that has them and a
  // text encoding that can tell them apart.
  await page.evaluate(() => navigator.clipboard.writeText('Zażółć gęślą jaźń'));
  await page.getByRole('tab', { name: 'Conversion' }).click();
  await page.getByRole('button', { name: /^Presse/ }).click();
  await page.locator('.viewer [data-state=drawn]').getByText('Zażółć gęślą jaźń').waitFor();
  await closeUnsaved(program, page);
});

test('a picture that is opened from outside becomes a document', async () => {
  // The first path is that of photo.png; the empty default only satisfies the type.
  const [picture = ''] = writeFiles();
  const program = await shareProgram(picture);
  const page = await program.pageShowing('1 fichier(s) converti(s) en PDF : pensez à l’enregistrer.');
  // The list must have exactly this one tab. It is marked as changed because the converted
  // document has not been saved as a PDF yet.
  expect(await page.evaluate(async () => (await window.desktop?.tabsList())?.tabs)).toMatchObject([
    { title: 'photo.pdf', dirty: true },
  ]);
});
