/*
 * Makes an envelope template from the page on display and checks that its cover appears in the
 * panel. A document is opened first, because its shown page becomes the background. The preview in
 * the dialog tells when that has happened, and only then is the template saved. Its name then
 * serves to find the new entry in the list.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('the page that is shown becomes the background of a template, whose cover is seen beside the others', async () => {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'lettre.pdf'), handmade('A B'));
  const program = await shareProgram(join(folder, 'lettre.pdf'));
  const page = await program.pageShowing('Ouvert : lettre.pdf');
  await page.setViewportSize({ width: 1900, height: 1000 });
  const rail = page.getByRole('navigation', { name: 'Volets' });
  await rail.getByRole('button', { name: 'Enveloppes sécurisées' }).click();
  const covers = page.locator('.envelopes-panel li img');
  // Waits for the covers that are there from the start, so the panel is ready before another is
  // added.
  await expect.poll(() => covers.count()).toBe(3);

  await page.getByRole('button', { name: 'Nouvelle enveloppe…' }).click();
  const dialog = page.getByRole('dialog', { name: 'Nouvelle enveloppe' });
  await dialog.getByLabel('Nom').fill('Mairie');
  const preview = dialog.getByRole('img', { name: 'Aperçu' });
  // Kept to compare with: once the source of the picture differs, the page has reached the
  // preview. Saving earlier could store the template without its background.
  const plain = await preview.getAttribute('src');
  await dialog.getByRole('button', { name: 'Fond : page affichée' }).click();
  await expect.poll(() => preview.getAttribute('src')).not.toBe(plain);
  await dialog.getByRole('button', { name: 'Enregistrer' }).click();

  const entry = page.getByRole('listitem').filter({ hasText: 'Mairie' });
  await entry.scrollIntoViewIfNeeded();
  await entry.locator('img').waitFor();
});
