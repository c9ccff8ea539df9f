/*
 * Follows a redacted name that can still be read elsewhere in the document. A mark over the name
 * is applied on the first page, and the program lists where the name remains. The same warning
 * must appear in a document extracted from it and again before sending by mail, and the journal
 * must not contain the name.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('what still tells a redacted name goes along to a new document, and is asked about before a mail', async () => {
  const file = join(temporaryFolder(), 'acte.pdf');
  // The name stands on the first page under the mark. It is also part of "jmercier" in the
  // keywords, which gives it away, and of the verb "remercier" in the title, which does not.
  writeFileSync(
    file,
    handmade('Mercier Suite', {
      info: '/Title(Nous tenons a remercier la ville)/Keywords(courrier jmercier)',
      Mercier: '/Annots[@mark]',
      mark: '<</Subtype/Redact/Rect[10 140 290 190]>>',
    }),
  );
  const program = await shareProgram(file);
  const page = await program.pageShowing('1 marque(s) de caviardage');
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const list = page.getByRole('dialog', { name: 'Mots caviardés encore lisibles' });
  await page.getByRole('tab', { name: 'Protection' }).click();
  await button('Appliquer').click();
  await button('Caviarder').click();
  // An ordinary word that only has the name in it tells nothing.
  await expect
    .poll(() => list.getByRole('button').allTextContents())
    .toEqual(['', 'Mots-clés courrier jmercier', 'Nettoyer le document…']);
  await list.getByRole('button', { name: 'Fermer' }).click();

  await page.keyboard.press('Control+e');
  // Only the second page is extracted, so the warning there comes from the keywords that went
  // along.
  await page.getByRole('textbox', { name: 'Pages à extraire' }).fill('2');
  await page.getByText('nouveau document').first().click();
  await page.keyboard.press('Enter');
  const extract = await program.pageShowing('acte (extrait)');
  await extract.getByRole('dialog', { name: 'Mots caviardés encore lisibles' }).getByText('jmercier').waitFor();

  await page.bringToFront();
  await page.getByRole('tab', { name: 'Accueil' }).click();
  await button('Envoyer par e-mail').click();
  await button('Envoyer').click();
  await page.getByText('ses destinataires pourront les lire').waitFor();
  await button('Voir les endroits').click();
  await button('Annuler').click();
  await list.getByRole('button', { name: 'Mots-clés' }).click();
  await page.getByRole('dialog', { name: 'Propriétés' }).waitFor();
  // Case is ignored, so the name may not appear in the journal in any spelling of its letters.
  expect(program.journal()).not.toMatch(/mercier/i);
});
