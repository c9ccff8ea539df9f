/*
 * Two tabs of one program fill in a new stamp each and save at the same moment, and both dialogs
 * then have to count two. The program is stopped and a second one started on the same profile,
 * where the panel must offer both stamps.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { emptyPdf } from '../fixtures/pdf';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

const openPanel = (page: Page) =>
  page.getByRole('navigation', { name: 'Volets' }).getByRole('button', { name: 'Tampons' }).click();

test('stamps that two tabs make at the same time are in both, and there again after a restart', async () => {
  const folder = temporaryFolder();
  for (const name of ['a.pdf', 'b.pdf']) writeFileSync(join(folder, name), emptyPdf());
  const program = await startProgram({ args: ['a.pdf', 'b.pdf'], folder });
  // The pages open in their own time, so their number is polled before the list is taken.
  await expect.poll(() => program.pages().length).toBe(2);
  const pages = program.pages();
  const dialogs = await Promise.all(
    pages.map(async (page, index) => {
      await openPanel(page);
      await page.getByRole('button', { name: 'Créer', exact: true }).click();
      const dialog = page.getByRole('dialog', { name: 'Mes tampons' });
      await dialog.getByLabel('Texte du tampon').fill(`TAMPON ${index}`);
      return dialog;
    }),
  );
  // Pressing both buttons only now makes the savings overlap. A lost one would leave a count of 1.
  await Promise.all(dialogs.map(dialog => dialog.getByRole('button', { name: 'Créer', exact: true }).click()));
  for (const dialog of dialogs) await dialog.getByText('Tampons enregistrés sur ce poste (2)').waitFor();

  await program.core.stop();
  const next = await startProgram({ args: ['a.pdf'], folder, profile: program.profile });
  const page = await next.pageShowing('Ouvert : a.pdf');
  await openPanel(page);
  for (const name of ['TAMPON 0', 'TAMPON 1']) await page.getByRole('button', { name }).waitFor();
});
