/*
 * Drives the program against Windows devices: a TWAIN source that feeds two sheets, and the
 * program's own printer, to which another program prints. Both tests prepare the device first, set
 * it up through the French interface, then wait for the outcome in the windows. Whatever they
 * change in the environment or the printer is undone when the test finishes, even if it fails.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, vi } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { addPdfDriver, clearPrinter, printingProgram, SPOOL } from '../pdfPrinter';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';
import { testWith } from '../testWith';
import { haveTwainSource } from '../twainSource';

testWith.windows('two sheets in the feeder of a TWAIN scanner become a document', async () => {
  haveTwainSource();
  // Set before the program starts, since a process receives its environment at launch.
  vi.stubEnv('OSTREL_TEST_SHEETS', '24 1');
  onTestFinished(() => void vi.unstubAllEnvs());
  const page = (await startProgram()).firstPage();
  await page.getByRole('tab', { name: 'Conversion' }).click();
  await page.getByRole('button', { name: 'À partir d’un scanner' }).click();
  await page.getByRole('button', { name: 'Assistant de configuration' }).click();
  await page.getByLabel(/Élysée.*TWAIN/).check();
  await page.getByRole('button', { name: 'Mémoriser ce scanner' }).click();
  await page.getByText('La fenêtre du fabricant s’ouvre').waitFor();
  await page.getByLabel('Image seule').check();
  await page.getByRole('button', { name: 'Numériser…' }).click();
  await page.getByText('2 page(s) numérisée(s)').waitFor();
  // The exact match keeps this from being satisfied by the longer message of the line before,
  // which also begins with "2 page(s)".
  await page.getByText('2 page(s)', { exact: true }).waitFor();
});

testWith.windows('of two documents that a program prints at once, each has its print window', async () => {
  // Cleared before the test as well as after it, so that a printer left by an interrupted run
  // cannot affect this one.
  await clearPrinter();
  onTestFinished(clearPrinter);
  addPdfDriver();
  const print = await printingProgram();
  const { firstPage, pages } = await startProgram();
  const page = firstPage();
  await page.getByRole('button', { name: 'Fichier', exact: true }).click();
  await page.getByRole('button', { name: 'Options', exact: true }).click();
  await page.getByRole('tab', { name: 'Impression et e-mail' }).click();
  await page.getByRole('button', { name: 'Installer l’imprimante' }).click();
  // Printing has to wait for this message, as the other program needs the printer to exist.
  await page.getByText('L’imprimante « Ostrel PDF » est installée.').waitFor();

  const file = join(temporaryFolder(), 'acte.pdf');
  writeFileSync(file, handmade('A'));
  // The same file goes in twice, so two jobs with equal names and contents must still get a window
  // each.
  await print(file, file);
  await expect.poll(() => pages().filter(page => page.url().includes('mode=job')).length).toBe(2);
  // Once both windows are there, no job file may remain in the spool folder.
  expect(readdirSync(SPOOL)).toEqual([]);
});
