/*
 * Cuts the program off in the middle of numbering sixty PDFs, starts it again on the same profile
 * folder and numbers one more file. The number offered then has to lie beyond the last one that
 * reached the folder. Both runs take the same steps through openBates, and the listing of the
 * folder shows how far the first job came.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { dropFiles } from '../dropFiles';
import { emptyPdf } from '../fixtures/pdf';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

async function openBates(page: Page, paths: string[]) {
  await page.getByRole('tab', { name: 'Édition' }).click();
  await page.getByRole('button', { name: 'Bates sur plusieurs fichiers', exact: true }).click();
  await page.getByText('Ajoutez des PDF : fichiers, dossier ou documents ouverts.').waitFor();
  await dropFiles(page, paths);
  await page.getByLabel('Remplacer par les numéros Bates').check();
  await page.getByRole('button', { name: `Numéroter (${paths.length} fichier(s))` }).click();
}

test('after a power cut in the middle of a job, the next one gives none of its numbers', async () => {
  const folder = temporaryFolder();
  const profile = temporaryFolder();
  const names = Array.from({ length: 60 }, (_, index) => `${index + 10}.pdf`);
  for (const name of names) writeFileSync(join(folder, name), emptyPdf());
  const numbered = () => readdirSync(folder).filter(name => name.startsWith('VEXA'));

  const program = await startProgram({ profile });
  await openBates(
    program.firstPage(),
    names.map(name => join(folder, name)),
  );
  // The cut must fall inside the job: with no file written, no number would be at stake. The check
  // against all 60 names further down rules out a cut that came too late.
  await expect.poll(numbered, { interval: 5 }).toHaveProperty(
    'length',
    expect.toSatisfy(length => length > 5),
  );
  await program.cutPower();
  const last = numbered().toSorted().at(-1) ?? '';
  expect(numbered().length).toBeLessThan(names.length);

  const page = (await startProgram({ profile })).firstPage();
  await openBates(page, [join(folder, '10.pdf')]);
  const next = page.getByRole('button', { name: 'Poursuivre à VEXA-' });
  const number = (await next.innerText()).split(' ').at(-1) ?? '';
  // Compared as text, which follows the order of the numbers only while they have equally many
  // digits.
  expect(`${number}.pdf` > last).toBe(true);
  await next.click();
  await page.getByText(`1 fichier(s) numéroté(s), 1 page(s) : ${number}.`).waitFor();
});
