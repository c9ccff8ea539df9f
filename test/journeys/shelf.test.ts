/*
 * Two tabs of one program save stamps and header templates, and each tab has to show what the
 * other has made. The stamps are saved at the same moment, the templates one after the other while
 * both dialogs stay open. The program is then stopped and started again on the same profile, which
 * is what carries both kinds over to the new page.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { emptyPdf } from '../fixtures/pdf';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

const openStamps = (page: Page) =>
  page.getByRole('navigation', { name: 'Volets' }).getByRole('button', { name: 'Tampons' }).click();

async function openHeaders(page: Page) {
  await page.getByRole('tab', { name: 'Édition' }).click();
  await page.getByRole('button', { name: 'En-tête et pied de page', exact: true }).click();
  return page.getByRole('dialog', { name: 'En-tête et pied de page' });
}

test('stamps and templates that two tabs make at the same time are in both, and there again after a restart', async () => {
  const folder = temporaryFolder();
  for (const name of ['a.pdf', 'b.pdf']) writeFileSync(join(folder, name), emptyPdf());
  const program = await startProgram({ args: ['a.pdf', 'b.pdf'], folder });
  await expect.poll(() => program.pages().length).toBe(2);
  const pages = program.pages();
  const dialogs = await Promise.all(
    pages.map(async (page, index) => {
      await page.setViewportSize({ width: 1900, height: 1000 });
      await openStamps(page);
      await page.getByRole('button', { name: 'Créer', exact: true }).click();
      const dialog = page.getByRole('dialog', { name: 'Mes tampons' });
      await dialog.getByLabel('Texte du tampon').fill(`TAMPON ${index}`);
      return dialog;
    }),
  );
  // Both forms are filled in before either button is pressed, so the two savings overlap. If one
  // wrote over the other, a dialog would count 1 instead of 2.
  await Promise.all(dialogs.map(dialog => dialog.getByRole('button', { name: 'Créer', exact: true }).click()));
  for (const dialog of dialogs) {
    await dialog.getByText('Tampons enregistrés sur ce poste (2)').waitFor();
    await dialog.press('Escape');
  }

  const headers = await Promise.all(pages.map(openHeaders));
  await headers[0]?.getByRole('button', { name: 'Enregistrer ces réglages…' }).click();
  for (const [index, dialog] of headers.entries()) {
    await dialog.getByLabel('Nom du modèle').fill(`Modèle ${index}`);
    await dialog.getByRole('button', { name: 'Enregistrer le modèle' }).click();
    // Both dialogs must list a template before the next one is saved, which fixes the order that
    // is checked after the restart. The options of a closed list do not count as visible, hence
    // `attached`.
    for (const other of headers)
      await other.getByRole('option', { name: `Modèle ${index}` }).waitFor({ state: 'attached' });
  }

  // The first program has to be gone before another one takes over its profile.
  await program.core.stop();
  const next = await startProgram({ args: ['a.pdf'], folder, profile: program.profile });
  const page = await next.pageShowing('Ouvert : a.pdf');
  await page.setViewportSize({ width: 1900, height: 1000 });
  await openStamps(page);
  for (const name of ['TAMPON 0', 'TAMPON 1']) await page.getByRole('button', { name }).waitFor();
  const templates = (await openHeaders(page)).locator('.shelf-picker option');
  // `allInnerTexts` does not wait for anything, so the list is polled until the templates have
  // been loaded behind the dash.
  await expect.poll(() => templates.allInnerTexts()).toEqual(['—', 'Modèle 0', 'Modèle 1']);
});
