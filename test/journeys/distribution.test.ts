/*
 * Follows a form through two roles in one running program: an office adds a send button and saves,
 * then a receiver opens a copy, fills it in and sends it to a local server. The steps depend on
 * one another through the file on disk, so each waits for the message that ends the one before.
 * The server's list of requests is the final evidence, compared as a whole.
 */
import { copyFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { startServer } from '../localServer';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a form goes out with a button, upright on a turned page, that sends its answers back', async () => {
  const { address, asked } = await startServer();
  const folder = temporaryFolder();
  const path = join(folder, 'demande.pdf');
  writeFileSync(
    path,
    handmade('A', {
      nom: '<</Subtype/Widget/F 4/FT/Tx/T(nom)/Rect[200 20 220 180]/MK<</R 90>>>>',
      A: '/Rotate 90/Annots[@nom]',
      catalog: '/AcroForm<</Fields[@nom]>>',
    }),
  );
  const program = await shareProgram(path);
  const office = await program.pageShowing('1 champ(s) à remplir');
  await office.getByRole('tab', { name: 'Formulaires' }).click();
  await office.getByRole('button', { name: 'Préparer la distribution' }).click();
  await office.getByText('Vers une adresse web').click();
  // Text that is no web address is tried first; the message must appear and leave the field open
  // for the real address.
  await office.getByPlaceholder('https://…').fill('ma mairie');
  await office.keyboard.press('Enter');
  await office.getByText('Adresse web attendue').waitFor();
  await office.getByPlaceholder('https://…').fill(`${address}/retour`);
  await office.getByLabel('Données envoyées').selectOption('Formulaire web (HTML)');
  await office.getByRole('button', { name: 'Ajouter le bouton' }).click();
  await office.getByText('ajouté en bas de la dernière page').waitFor();
  await office.keyboard.press('Control+s');
  // Copying earlier could take the file as it was before the button.
  await office.getByText('Enregistré :').waitFor();

  // Under another name the copy counts as a document of its own, so it opens in a new tab beside
  // the office's.
  const sent = join(folder, 'reçu.pdf');
  copyFileSync(path, sent);
  program.launch([sent]);
  const receiver = await program.pageShowing('Ouvert : reçu.pdf');
  await receiver.getByTitle('nom', { exact: true }).fill('Éloïse');
  const button = receiver.getByRole('button', { name: 'Envoyer le formulaire' });
  const [place, sheet] = [await button.boundingBox(), await receiver.locator('.viewer-page').boundingBox()];
  if (!place || !sheet) throw new Error('nothing to see');
  // Seen upright, the button is much wider than high. Placed along the unturned page it would be
  // higher than wide, and fail here.
  expect(place.width).toBeGreaterThan(4 * place.height);
  // The button's top edge must lie in the lowest 30 % of the page as it is seen, not as the file
  // stores it.
  expect(place.y).toBeGreaterThan(sheet.y + 0.7 * sheet.height);
  await button.click();
  await program.answer(address, 'Envoyer');
  await receiver.getByText('Formulaire envoyé à').waitFor();
  // Exactly one request is accepted. The accented letters travel as UTF-8 bytes: É as %C3%89 and ï
  // as %C3%AF.
  expect(asked).toEqual(['POST /retour application/x-www-form-urlencoded nom=%C3%89lo%C3%AFse']);
});
