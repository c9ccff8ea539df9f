/*
 * Takes one PDF through the program's window: a plan and an owner password are set and saved, then
 * the protection is removed and the file saved again. After each save the file on disk is judged
 * from outside, by qpdf, pdftotext and its raw bytes. Both saves go to the same path, so each
 * check has to come before the next save.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a document is locked with a plan, and opened again without its protection', async () => {
  const file = join(temporaryFolder(), 'arrete.pdf');
  // The spaces come after ET, so they make the content stream longer than 300,000 bytes without
  // changing what the page shows.
  const Actetext = `<<>> stream BT /F 20 Tf 20 150 Td (Martin) Tj ET${' '.repeat(300_000)}`;
  writeFileSync(file, handmade('Acte', { Actetext }));
  const program = await shareProgram(file);
  const page = await program.pageShowing('Ouvert : arrete.pdf');
  await page.getByRole('tab', { name: 'Protection' }).click();
  await page.getByRole('button', { name: 'Plans', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Aucune modification' }).click();
  await page.getByPlaceholder('Mot de passe propriétaire').fill('droits');
  await page.getByLabel('Confirmation du mot de passe propriétaire').fill('droits');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+s');
  await page.getByText('Enregistré et protégé').waitFor();

  // The pattern wants the three facts in the order in which qpdf prints them; [\s\S]* is there
  // because a dot would stop at the end of a line.
  const told = execFileSync('qpdf', ['--show-encryption', '--password=droits', file], { encoding: 'utf8' });
  expect(told).toMatch(/print high resolution: allowed[\s\S]*modify anything: not allowed[\s\S]*AESv3/);
  expect(readFileSync(file).includes('Martin')).toBe(false);
  // No password is given here, so this also shows that the owner password limits rights without
  // keeping readers out.
  const text = () => execFileSync('pdftotext', [file, '-'], { encoding: 'utf8' });
  expect(text()).toContain('Martin');

  await page.getByRole('button', { name: 'Supprimer la protection' }).click();
  await page.keyboard.press('Control+s');
  // The colon matters: the first save said "Enregistré et protégé", which this text can't match,
  // so the wait ends on the second save.
  await page.getByText('Enregistré :').waitFor();
  expect(readFileSync(file).includes('/Encrypt')).toBe(false);
  expect(text()).toContain('Martin');
});
