/*
 * Packs two PDFs and a table into an envelope protected by a password, then opens it with
 * Poppler's command line tools instead of the program itself. The signing plan and the
 * certificate's place are put into the page's storage before the envelope dialog is opened. Files
 * come in by three ways: the open document, the file dialog and a dropped folder. At the end the
 * signatures of the PDFs are verified, and the table is compared with what went in.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { dropFiles } from '../dropFiles';
import { modernPfx } from '../fixtures/certificateFiles';
import { handmade } from '../fixtures/handmade';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('signed documents and a table leave in an envelope that another reader opens with its password', async () => {
  const folder = temporaryFolder();
  // Two files bear the name acte.pdf in different folders, so one of them has to be renamed in the
  // envelope: it comes out as acte (2).pdf.
  const [acte, annexe, table, certificate] = ['acte.pdf', 'lot/acte.pdf', 'lot/budget.xlsx', 'maire.pfx'].map(name =>
    join(folder, name),
  ) as [string, string, string, string];
  mkdirSync(join(folder, 'lot'));
  writeFileSync(acte, handmade('Acte'));
  writeFileSync(annexe, handmade('Annexe'));
  writeFileSync(table, 'budget'.repeat(1e5));
  writeFileSync(certificate, modernPfx());

  const program = await shareProgram(acte);
  const page = await program.pageShowing('Ouvert : acte.pdf');
  // The function runs in the page and cannot see the test's variables, so the certificate's path
  // is handed over as an argument.
  await page.evaluate(location => {
    const plan = { id: 'p', name: 'Arrêtés', source: 'file', visible: false };
    localStorage.setItem('ostrel.signature.plans', JSON.stringify([plan]));
    localStorage.setItem('ostrel.identites', JSON.stringify([{ location, name: 'Élodie Martin' }]));
    localStorage.setItem('ostrel.horodatage.serveurs', JSON.stringify({ servers: [], enabled: false }));
  }, certificate);
  await page.getByRole('tab', { name: 'Protection' }).click();
  await page.getByRole('button', { name: 'Enveloppe sécurisée' }).click();
  const dialog = page.getByRole('dialog', { name: 'Enveloppe sécurisée' });
  await dialog.getByRole('button', { name: 'Ajouter des fichiers…' }).click();
  const picker = await program.fileDialog();
  await picker.getByRole('textbox', { name: 'Nom du fichier :' }).fill(annexe);
  await clickToClose(picker.getByRole('button', { name: 'Ouvrir', exact: true }));
  await dialog.getByText('1 fichier(s)').waitFor();
  // The folder holds that file and the table.
  await dropFiles(page, [join(folder, 'lot')]);
  // The folder holds two files, but one was already added by the dialog. The count goes from 1 to
  // 2, not to 3.
  await dialog.getByText('2 fichier(s)').waitFor();
  await dialog.getByLabel('Signer les PDF joints avec le plan').selectOption('Arrêtés');
  await dialog.getByLabel('Mot de passe du certificat').fill('clé');
  await dialog.getByLabel('Mot de passe d’ouverture').fill('à part');
  await dialog.getByLabel('Confirmation').fill('à part');
  await dialog.getByRole('button', { name: 'Enregistrer l’enveloppe…' }).click();
  const saving = await program.fileDialog();
  // The proposed folder and name are accepted as they are. The path given to pdfdetach below
  // depends on both.
  await clickToClose(saving.getByRole('button', { name: 'Enregistrer', exact: true }));
  await page.getByText('Communiquez son mot de passe à part.').waitFor();

  const taken = join(folder, 'sorti');
  mkdirSync(taken);
  // A wrong password or a file that cannot be read makes the tool fail, and execFileSync then
  // throws.
  execFileSync('pdfdetach', [
    '-upw',
    'à part',
    '-saveall',
    '-o',
    taken,
    join(folder, 'Enveloppe sécurisée (enveloppe).pdf'),
  ]);
  // With -nocert the certificate itself is not judged, only whether the signature fits the
  // document.
  for (const name of ['acte.pdf', 'acte (2).pdf'])
    expect(execFileSync('pdfsig', ['-nocert', join(taken, name)], { encoding: 'utf8' })).toContain(
      'Signature is Valid',
    );
  expect(readFileSync(join(taken, 'budget.xlsx'))).toEqual(readFileSync(table));
});
