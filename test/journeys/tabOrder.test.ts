/*
 * Builds a form of four text fields, gives it a new tab order in the running program and reads the
 * saved file back. The side list shows the order as it changes, so the test waits for it between
 * clicks, keys and saving. The last check takes the order of the widgets on the first page of the
 * file.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { readForm } from '../../src/core/forms/file/readForm';
import { openPdf } from '../../src/core/pdf/openPdf';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('the order of Tab is told by clicks and keys on the page, shown in the list, and saved', async () => {
  const path = join(temporaryFolder(), 'ordre.pdf');
  const names = ['nom', 'rue', 'ville', 'pays'];
  const all = names.map(name => `@${name}`).join(' ');
  // Each field stands 20 points below the one before: nom gets the Rect 20 100 120 115, pays 20 40
  // 120 55.
  const field = (name: string, at: number) =>
    `<</Subtype/Widget/FT/Tx/F 4/T(${name})/Rect[20 ${100 - 20 * at} 120 ${115 - 20 * at}]/DA(/F 10 Tf)>>`;
  writeFileSync(
    path,
    handmade('Adresse', {
      ...Object.fromEntries(names.map((name, at) => [name, field(name, at)])),
      Adresse: `/Annots[${all}]`,
      catalog: `/AcroForm<</Fields[${all}]/DR<</Font<</F @font>>>>>>`,
    }),
  );
  const program = await shareProgram();
  program.launch([path]);
  const page = await program.pageShowing('4 champ(s) à remplir');
  await page.getByRole('button', { name: 'Champs du formulaire' }).click();
  await page.getByRole('button', { name: 'Options', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Définir l’ordre de tabulation' }).click();

  const box = (name: string) => page.getByRole('button', { name: `Zone de texte « ${name} »` });
  const listed = () => page.locator('.field-row b').allTextContents();
  await box('ville').click();
  await box('pays').click();
  // Clicked fields come first, in the order of the clicks; the others follow in the order they
  // had.
  await expect.poll(listed).toEqual(['ville', 'pays', 'nom', 'rue']);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  // Enter takes rue as the third, which leaves nom for the last place.
  await page.keyboard.press('Enter');
  await expect.poll(listed).toEqual(['ville', 'pays', 'rue', 'nom']);
  // Neither it nor its page was selected meanwhile.
  expect(await page.getByText('sélectionnée(s)').count()).toBe(0);
  await page.keyboard.press('Escape');
  await box('nom').waitFor({ state: 'detached' });

  await page.keyboard.press('Control+s');
  // The key press returns before the file is written, so reading and comparing are tried again
  // until they succeed.
  await vi.waitFor(async () => {
    const { widgets } = await readForm(await openPdf(readFileSync(path)));
    expect(widgets.get(0)?.map(({ name }) => name)).toEqual(['ville', 'pays', 'rue', 'nom']);
  });
});
