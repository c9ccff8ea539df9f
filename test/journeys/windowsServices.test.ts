import { execFileSync } from 'node:child_process';
import { readFileSync, rmdirSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, onTestFinished, vi } from 'vitest';
import { writePfx } from '../../src/main/signing/keys/writePfx';
import { createSystemCertificates } from '../../src/main/signing/systemCertificates';
import { startDirectory } from '../directoryServer';
import { issue } from '../fixtures/authority';
import { handmade } from '../fixtures/handmade';
import { installMailProgram } from '../mailProgram';
import { leavePrintsToOthers } from '../pdfPrinter';
import { startPrinters } from '../printerQueue';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';
import { testWith } from '../testWith';
import { forgetOwn, rsaKey } from '../windowsCertificates';
import { WINDOWS_TOOL } from '../windowsTool';

/** The owner's own certificate, as a double click on its file adds it to Windows. */
async function haveCertificate(name: string) {
  // The inner issue only supplies the other fields that keyOf takes; its key is replaced by the
  // one from rsaKey.
  const { certificate, key } = issue(name, { keyOf: { ...issue(''), key: rsaKey() } });
  const certificates = createSystemCertificates(WINDOWS_TOOL);
  const thumbprint = await certificates.add(writePfx({ keys: [key], certificates: [certificate] }, 'clé'), 'clé');
  // The thumbprint is known only once the certificate has been added, so the removal is registered
  // afterwards.
  onTestFinished(() => forgetOwn(thumbprint));
}

testWith.windows('an act is signed, mailed and printed, and its signer found in the directory', async () => {
  const folder = temporaryFolder();
  const path = join(folder, 'Délibération n° 4.pdf');
  // 595 by 842 points is A4, the size whose tray is chosen in the print dialog further down.
  writeFileSync(path, handmade('A', { A: '/MediaBox[0 0 595 842]' }));
  const message = join(folder, 'message.txt');
  vi.stubEnv('OSTREL_TEST_MAIL', message);
  vi.stubEnv('OSTREL_TEST_MAPI', '0');
  leavePrintsToOthers();
  onTestFinished(() => void vi.unstubAllEnvs());
  installMailProgram(onTestFinished)('modern');
  await haveCertificate('Élodie Martin');
  const [printers, directory] = await Promise.all([
    startPrinters(),
    startDirectory(['Zoé Lefèvre', issue('Zoé Lefèvre').certificate.der]),
  ]);
  onTestFinished(printers.end);
  onTestFinished(directory.end);

  // A folder apart from the act's, because rmdirSync removes only an empty folder, and Windows
  // refuses while a process has it as its working directory.
  const startedIn = temporaryFolder();
  const { pageShowing } = await startProgram({ args: [path], folder: startedIn });
  const page = await pageShowing('Ouvert : Délibération');
  // Nothing holds it.
  rmdirSync(startedIn);
  // Stored before the signature dialog is opened. The signed act is then read from the path it was
  // opened from, and no timestamp server is listed or enabled.
  await page.evaluate(() => {
    localStorage.setItem('ostrel.signature.enregistrer', 'same');
    localStorage.setItem('ostrel.horodatage.serveurs', JSON.stringify({ servers: [], enabled: false }));
  });
  const dialog = page.getByRole('dialog');

  await page.getByRole('tab', { name: 'Protection' }).click();
  await page.getByRole('button', { name: 'Signature numérique' }).click();
  await dialog.getByText('Clé USB, carte à puce ou certificat installé').click();
  await dialog.getByText('Invisible').click();
  await dialog.getByRole('button', { name: 'Signer et enregistrer' }).click();
  await page.getByText('Signé numériquement par Élodie Martin').waitFor();
  const signed = readFileSync(path);
  // With -nocert pdfsig checks the signature but not the certificate, which a test authority
  // issued. The s flag below lets the match run from the name to the verdict across lines.
  const signature = execFileSync('pdfsig', ['-nocert', path], { encoding: 'utf8' });
  expect(signature).toMatch(/Élodie Martin.*Signature is Valid/s);

  await page.getByRole('button', { name: 'Identités approuvées' }).click();
  await dialog.getByLabel('Adresse de l’annuaire').fill(`127.0.0.1:${directory.port}`);
  // Typed in lower case although the entry has a capital, so the search must ignore case.
  await dialog.getByLabel('Personne à rechercher').fill('lefèvre');
  await page.keyboard.press('Enter');
  await dialog.getByText('1 certificat(s) public(s)').waitFor();
  await page.keyboard.press('Escape');

  await page.getByRole('tab', { name: 'Accueil' }).click();
  await page.getByRole('button', { name: 'Envoyer par e-mail' }).click();
  await dialog.getByRole('button', { name: 'Envoyer' }).click();
  await page.getByText('a été remis à votre messagerie').waitFor();
  // A text ending in a line break splits with an empty last item, so at(-3) is the last line but
  // one: of "a", "b", "c" it gives "b". If there is none, the empty string makes the next check
  // fail.
  const attached = readFileSync(message, 'utf8').split('\n').at(-3) ?? '';
  expect(basename(attached)).toBe(basename(path));
  expect(readFileSync(attached).equals(signed)).toBe(true);

  // Two different trays are needed: with one alone, a printer that happened to default to that
  // slot would pass too.
  for (const [tray, slot] of [
    ['Bac à en-tête', 'Lower'],
    ['Bac 1', 'Upper'],
  ] as const) {
    await page.keyboard.press('Control+p');
    await dialog.getByLabel('Imprimer directement').setChecked(true);
    await dialog.getByLabel('Choisir le bac').setChecked(true);
    await dialog.getByLabel('A4').selectOption(tray);
    await dialog.getByRole('button', { name: 'Imprimer', exact: true }).click();
    await page.getByText('Impression terminée : 1 feuille(s)').waitFor();
    // If no print has arrived, the empty default leaves the pattern without a match, and undefined
    // fails against the slot.
    const [print = ''] = printers.takePrints();
    expect(/^%%BeginFeature: \*InputSlot (.*)$/m.exec(print)?.[1]).toBe(slot);
  }
});
