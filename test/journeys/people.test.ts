/*
 * Takes one document from being locked for two certificates to being opened with the second.
 * openssl first makes a key, a certificate and a password-protected bundle for each person in a
 * temporary folder. The assistant under Protection then takes the author's bundle and the reader's
 * bare certificate, and saving encrypts the file in place. After the tabs are closed the same path
 * is launched again, so the reader's bundle has to unlock what is on disk.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a document is locked for its author and a reader, who opens it with his certificate and may only read', async () => {
  const folder = temporaryFolder();
  const at = (name: string) => join(folder, name);
  writeFileSync(at('acte.pdf'), handmade('Salaires'));
  const openssl = (...options: string[]) => execFileSync('openssl', options, { cwd: folder, stdio: 'pipe' });
  for (const name of ['Marie', 'Paul']) {
    const own = ['-newkey', 'rsa:2048', '-noenc', '-keyout', `${name}.key`, '-subj', `/CN=${name}`];
    // The certificate is self-signed. Since -noenc leaves the key file without a passphrase, the
    // export below can run without being given one.
    openssl('req', '-x509', ...own, '-out', `${name}.cer`);
    const files = ['-inkey', `${name}.key`, '-in', `${name}.cer`, '-out', `${name}.pfx`];
    openssl('pkcs12', '-export', ...files, '-passout', 'pass:secret');
  }

  const program = await shareProgram(at('acte.pdf'));
  async function choose(name: string) {
    const picker = await program.fileDialog();
    await picker.getByRole('textbox', { name: 'Nom du fichier :' }).fill(at(name));
    await clickToClose(picker.getByRole('button', { name: 'Ouvrir' }));
  }
  // The last button is looked for inside the dialog and by its exact name, so that 'Ajouter' does
  // not also match buttons such as 'Ajouter des certificats…'.
  async function giveCertificate(page: Page, name: string, label: string) {
    await page.getByRole('button', { name: 'Choisir le fichier…' }).click();
    await choose(`${name}.pfx`);
    await page.getByLabel('Mot de passe du certificat').fill('secret');
    await page.getByRole('dialog').getByRole('button', { name: label, exact: true }).click();
  }

  const page = await program.pageShowing('Ouvert : acte.pdf');
  await page.getByRole('tab', { name: 'Protection' }).click();
  await page.getByRole('button', { name: 'Certificats', exact: true }).click();
  await page.getByRole('button', { name: 'Ajouter mon certificat…' }).click();
  await giveCertificate(page, 'Marie', 'Ajouter');
  await page.getByRole('button', { name: 'Ajouter des certificats…' }).click();
  await choose('Paul.cer');
  await page.getByRole('listitem').filter({ hasText: 'Paul' }).waitFor();
  await page.getByRole('button', { name: 'Suivant', exact: true }).click();
  for (const right of ['Impression', 'Copie', 'Modification', 'Ajout', 'Remplissage'])
    await page.getByRole('checkbox', { name: right }).uncheck();
  await page.getByRole('button', { name: 'Suivant', exact: true }).click();
  await page.getByText('Paul : aucun droit en plus de la lecture').waitFor();
  await page.getByRole('button', { name: 'Terminer' }).click();
  await page.keyboard.press('Control+s');
  // This message has to come before the file is read, or the check could still meet the
  // unencrypted bytes. Reading as latin1 turns each byte into one character, so binary content can
  // be searched too.
  await page.getByText('Enregistré et chiffré pour 2 destinataire(s)').waitFor();
  expect(readFileSync(at('acte.pdf'), 'latin1')).not.toContain('Salaires');

  await program.closeTabs();
  program.launch([at('acte.pdf')]);
  const later = await program.pageShowing('ne s’ouvre qu’avec le certificat d’un de ses destinataires');
  await giveCertificate(later, 'Paul', 'Ouvrir');
  await later.getByText('Votre certificat ouvre ce document en consultation seulement').waitFor();
});
