/*
 * Two small dictionaries are written to a folder and added through the options and the file
 * dialog. The Romanian one has to be refused and leave no trace, the Polish one has to be listed
 * and switched on, and then removed again. The local `add` does the whole round and ends when the
 * expected sentence is on the page, so the two attempts never overlap.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a dictionary is added by its two files, unless the engine knows none of its words, and removed', async () => {
  const folder = temporaryFolder();
  const write = (name: string, data: string | Uint8Array) => writeFileSync(join(folder, name), data);
  write('a.pdf', handmade('A'));
  // The word list is in the encoding named here, where ź is the byte bc and ł is b3. It is
  // therefore written from bytes, as a string would go out in UTF-8.
  write('pl_PL.aff', 'SET ISO8859-2\n');
  // "źródło"
  write('pl_PL.dic', Buffer.from('310abc72f364b36f0a', 'hex'));
  // `NEEDAFFIX` makes a word with the flag A valid only together with an affix, and no affix is
  // defined. The one word of the list is thus never accepted.
  write('ro_RO.aff', 'SET UTF-8\nNEEDAFFIX A\n');
  write('ro_RO.dic', '1\nmere/A\n');
  const program = await shareProgram(join(folder, 'a.pdf'));
  const page = await program.pageShowing('Ouvert : a.pdf');
  await page.getByRole('button', { name: 'Fichier', exact: true }).click();
  await page.getByRole('button', { name: 'Options', exact: true }).click();
  await page.getByRole('tab', { name: 'Commentaires et formulaires' }).click();

  async function add(code: string, said: string) {
    await page.getByRole('button', { name: 'Ajouter un dictionnaire…' }).click();
    const picker = await program.fileDialog();
    const name = picker.getByRole('textbox', { name: 'Nom du fichier :' });
    // A folder typed as the name and confirmed leads the dialog into it, where the two files can
    // then be picked.
    await name.fill(folder);
    await name.press('Enter');
    await picker.getByText(`${code}.aff`).click();
    // Control adds to the selection; a plain click would drop the `.aff` chosen before.
    await picker.getByText(`${code}.dic`).click({ modifiers: ['Control'] });
    await clickToClose(picker.getByRole('button', { name: 'Ouvrir' }));
    await page.getByText(said).waitFor();
  }
  await add('ro_RO', 'Le correcteur ne peut pas se servir de ce dictionnaire');
  await add('pl_PL', 'Dictionnaire ajouté et utilisé : Polonais (pl_PL).');
  const polish = page.getByRole('checkbox', { name: 'Polonais (pl_PL)' });
  expect([await polish.isChecked(), await page.getByText('ro_RO').count()]).toEqual([true, 0]);

  await page.getByRole('button', { name: 'Retirer… Polonais (pl_PL)' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Retirer', exact: true }).click();
  await polish.waitFor({ state: 'detached' });
  await page.evaluate(() => localStorage.removeItem('ostrel.orthographe.reglages'));
});
