/*
 * Numbers the pages of several PDFs in one job and follows the count from job to job, through a
 * power cut and into a new start with the same profile. Results are looked at in the dialog, in
 * the names of the files and in the text of their pages. The jobs build on one another: each
 * expected number depends on how many pages were numbered before it, so the steps cannot change
 * places.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { PDFDocument } from '../../src/core/pdf/pdflib';
import { dropFiles } from '../dropFiles';
import { emptyPdf } from '../fixtures/pdf';
import { pdfReaders } from '../pdfReaders';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

async function pdfOf(pages: number) {
  const doc = await PDFDocument.create();
  for (let page = 0; page < pages; page++) doc.addPage();
  return doc.save();
}

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function openBates(page: Page, paths: string[]) {
  await page.getByRole('tab', { name: 'Édition' }).click();
  await press(page, 'Bates sur plusieurs fichiers');
  // This hint stands in the empty list, so waiting for it makes sure that the view is open before
  // files are dropped.
  await page.getByText('Ajoutez des PDF : fichiers, dossier ou documents ouverts.').waitFor();
  await dropFiles(page, paths);
}

test('exhibits get their numbers in the order of the list; the next job gives others, also after a power cut in the middle of one', async () => {
  const folder = temporaryFolder();
  // The damaged file stands in the middle to show that it uses up no number: the contract takes 1
  // and 2, and the letter goes on with 3.
  const exhibits = {
    'contrat.pdf': await pdfOf(2),
    'abîmé.pdf': Buffer.from('%PDF-1.4'),
    'lettre.pdf': await pdfOf(1),
  };
  for (const [name, bytes] of Object.entries(exhibits)) writeFileSync(join(folder, name), bytes);
  const textOf = (name: string) => pdfReaders(readFileSync(join(folder, name))).pages();
  const program = await startProgram();
  const page = program.firstPage();
  const result = page.getByRole('dialog', { name: 'Numérotation Bates : résultat' });

  await openBates(
    page,
    Object.keys(exhibits).map(name => join(folder, name)),
  );
  await page.getByText('ex. « contrat (2).pdf »').waitFor();
  expect(await page.getByLabel('Remplacer les fichiers existants du même nom').isEnabled()).toBe(false);
  await page.getByLabel('Remplacer par les numéros Bates').check();
  await page.getByText('ex. « VEXA-000001 - VEXA-000002.pdf »').waitFor();
  await press(page, 'Numéroter (3 fichier(s))');
  await result.getByText('2 fichier(s) numéroté(s), 3 page(s) : de VEXA-000001 à VEXA-000003.').waitFor();
  // The \s also accepts a no-break space before the colon.
  expect(await result.getByRole('listitem').first().innerText()).toMatch(/abîmé.pdf\s: erreur/);
  expect(textOf('VEXA-000001 - VEXA-000002.pdf')).toEqual(['VEXA-000001', 'VEXA-000002']);
  expect(textOf('VEXA-000003.pdf')).toEqual(['VEXA-000003']);

  await page.keyboard.press('Escape');
  await page.getByText('3. lettre.pdf').click();
  // The first press removes the letter and the second the damaged file, so the selection has to
  // move to a neighbour. The contract with its 2 pages is left, which gives 4 and 5.
  await page.keyboard.press('Delete');
  await page.keyboard.press('Delete');
  await press(page, 'Numéroter (1 fichier(s))');
  await press(page, 'Poursuivre à VEXA-000004');
  await result.getByText('1 fichier(s) numéroté(s), 2 page(s) : de VEXA-000004 à VEXA-000005.').waitFor();
  await press(page, 'VEXA-000004 - VEXA-000005.pdf');
  const opened = await program.pageShowing('Ouvert : VEXA-000004 - VEXA-000005.pdf');

  for (const [name, bytes] of Object.entries(exhibits))
    expect(readFileSync(join(folder, name)).equals(bytes), name).toBe(true);
  // The three exhibits and three results: two from the first job, one from the second.
  expect(readdirSync(folder)).toHaveLength(6);

  const many = temporaryFolder();
  // The names run from 10 to 69, so all have two digits.
  const paths = Array.from({ length: 60 }, (_, index) => join(many, `${index + 10}.pdf`));
  for (const path of paths) writeFileSync(path, emptyPdf());
  const numbered = () => readdirSync(many).filter(name => name.startsWith('VEXA'));
  await openBates(opened, paths);
  await opened.getByLabel('Remplacer par les numéros Bates').check();
  await press(opened, 'Numéroter (60 fichier(s))');
  await press(opened, 'Poursuivre à VEXA-000006');
  // The folder is looked at every 5 milliseconds, so that the power goes soon after the sixth
  // result, with most of the 60 still to do.
  await expect.poll(numbered, { interval: 5 }).toHaveProperty(
    'length',
    expect.toSatisfy(length => length > 5),
  );
  await program.cutPower();
  const last = numbered().toSorted().at(-1) ?? '';
  // If all 60 were already there, the cut would have come too late to prove anything.
  expect(numbered().length).toBeLessThan(paths.length);

  // The same profile is used again, as the count must outlive the program that was cut off.
  const afterwards = (await startProgram({ profile: program.profile })).firstPage();
  await openBates(afterwards, paths.slice(0, 1));
  await afterwards.getByLabel('Remplacer par les numéros Bates').check();
  await press(afterwards, 'Numéroter (1 fichier(s))');
  const next = afterwards.getByRole('button', { name: 'Poursuivre à VEXA-' });
  const number = (await next.innerText()).split(' ').at(-1) ?? '';
  // The numbers are padded with zeros to six digits, so comparing them as text puts them in
  // numeric order. A gap after the cut would pass; a number already found in the folder would not.
  expect(`${number}.pdf` > last).toBe(true);
  await next.click();
  await afterwards.getByText(`1 fichier(s) numéroté(s), 1 page(s) : ${number}.`).waitFor();
});
