/*
 * Follows the page number on its way into the advanced editor and back: the editor opens at page
 * 3, its explorer leads to page 1, and the viewer shows page 1 once the editor has closed. In
 * between, a paragraph is typed in and a command for pages is turned down.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('the editor opens at the page one looks at, its explorer leads to a paragraph to type in, and the document is shown where one left it', async () => {
  const path = join(temporaryFolder(), 'bail.pdf');
  writeFileSync(path, handmade('titre objet loyer annexe'));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : bail.pdf');
  const { keyboard } = page;
  // Makes a new polling assertion at each call, which has to be awaited, as the number may follow
  // a moment later.
  const shownPage = () => expect.poll(() => page.getByRole('spinbutton', { name: 'Page' }).inputValue());

  await page.getByRole('spinbutton', { name: 'Page' }).fill('3');
  await page.getByRole('button', { name: 'Rendre éditable' }).click();
  await page.getByRole('button', { name: 'Convertir' }).click();
  const editor = page.locator('.advanced-editor');
  await editor.getByRole('tab', { name: 'Affichage' }).click();
  await shownPage().toBe('3');
  await editor.getByRole('button', { name: 'Explorateur' }).click();
  await editor.getByRole('button', { name: 'Page 1' }).click();
  await shownPage().toBe('1');
  // The caret lands behind the word, so what is typed next follows `titre`.
  await editor.getByRole('button', { name: 'titre', exact: true }).click();
  await keyboard.type(' du bail');
  await expect.poll(() => editor.getByRole('textbox', { name: 'Texte' }).textContent()).toBe('titre du bail');

  // Pages behind the editor are out of reach.
  await keyboard.press('Escape');
  // Escape has left the paragraph before, so the shortcut is not pressed while typing.
  await keyboard.press('Control+e');
  await page.getByText('« Extraire » : fermez d’abord l’éditeur avancé.').waitFor();
  await editor.getByRole('button', { name: 'Fichier' }).click();
  await editor.waitFor({ state: 'detached' });
  await shownPage().toBe('1');
});
