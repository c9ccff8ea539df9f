import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { modernPfx } from '../fixtures/certificateFiles';
import { handmade } from '../fixtures/handmade';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a document is signed with a certificate file, and its window goes on with it', async () => {
  const folder = temporaryFolder();
  const [document, certificate] = [join(folder, 'acte.pdf'), join(folder, 'maire.pfx')];
  writeFileSync(document, handmade('Acte'));
  writeFileSync(certificate, modernPfx());
  const program = await startProgram({ args: [document] });
  const page = await program.pageShowing('1 page(s)');
  await page.evaluate(location => {
    localStorage.setItem('ostrel.identites', JSON.stringify([{ location, name: 'Élodie Martin' }]));
    localStorage.setItem('ostrel.signature.enregistrer', 'same');
    localStorage.setItem('quorvin-pdf.signature.choix', JSON.stringify({ source: 'file', visible: false }));
    localStorage.setItem('ostrel.horodatage.serveurs', JSON.stringify({ servers: [], enabled: false }));
  }, certificate);
  await page.getByRole('tab', { name: 'Protection' }).click();
  await page.getByRole('button', { name: 'Signature numérique' }).click();
  await page.getByLabel('Mot de passe du certificat').fill('clé');
  await page.getByRole('button', { name: 'Signer et enregistrer' }).click();
  await page.getByText('Signé numériquement par Élodie Martin').waitFor();

  const signed = readFileSync(document);
  expect(execFileSync('pdfsig', ['-nocert', document], { encoding: 'utf8' })).toContain('Signature is Valid');
  await page.keyboard.press('Control+s');
  await page.getByText('Enregistré :').waitFor();
  expect(readFileSync(document).equals(signed)).toBe(true);
});
