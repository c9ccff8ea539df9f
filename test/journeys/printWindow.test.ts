/*
 * Keeps one program running through a chain of windows: the first is closed, a file and then a
 * print open new ones, and the process must still be alive at the end. The settings of the print
 * are changed, kept in the standard profile and copied from there into a new default profile. The
 * steps build on one another, as what is saved in one window is read in the next.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { startProgram } from '../program';
import { systemTemporaryFolder, temporaryFolder } from '../temporaryFolder';

test('with the printer the program outlives its last window, and opens for the next file and the next print, whose settings its profile keeps; nothing that was changed closes unasked', async () => {
  systemTemporaryFolder();
  const spool = temporaryFolder();
  // Set before startProgram, so that the program can find this folder from its start.
  vi.stubEnv('OSTREL_SPOOL', spool);
  const { askToClose, core, profile: folder, firstPage, launch, pages } = await startProgram();
  const windowsNoted = () => JSON.parse(readFileSync(join(folder, 'journal/session-en-cours.json'), 'utf8')).fenetres;
  // A rejection makes waitFor try again, so this waits until a window with that address exists.
  const pageAt = (address: string) =>
    vi.waitFor(() => pages().find(page => page.url().includes(address)) ?? Promise.reject(new Error(address)));
  async function close(page: Page) {
    await page.evaluate(() => void window.desktop?.closeWindow());
    await expect.poll(windowsNoted).toBe(0);
  }
  await close(firstPage());

  const file = join(temporaryFolder(), 'devis.pdf');
  writeFileSync(file, handmade('A'));
  await launch([file]).ended;
  const page = await pageAt('/interface');
  await expect.poll(() => page.title()).toContain('devis.pdf');
  await close(page);

  writeFileSync(join(spool, 'impression-1.pdf'), handmade('A'));
  const print = await pageAt('mode=job');
  const profile = print.getByRole('combobox', { name: 'Profil', exact: true });
  const format = print.getByRole('combobox', { name: 'Format', exact: true });
  await format.selectOption('A5');
  await askToClose(print);
  await print.getByRole('dialog', { name: 'Fermer la fenêtre ?' }).getByRole('button', { name: 'Annuler' }).click();
  // The A5 picked by hand must outlast the change to another profile and back: further down, the
  // standard profile is found to hold it.
  await profile.selectOption('Facture');
  await profile.selectOption('Standard (par défaut)');
  await print.getByRole('tab', { name: 'Mise en page' }).click();
  await print.getByRole('group', { name: 'Filigrane' }).getByRole('button', { name: 'Ajouter…' }).click();
  await print.getByRole('button', { name: 'Ébauche' }).click();
  await print.getByRole('button', { name: 'Appliquer' }).click();
  await print.getByText('« ÉBAUCHE »').waitFor();
  await print.getByRole('button', { name: 'Garder dans le profil' }).click();
  await print.getByText('Réglages enregistrés dans le profil « Standard ».').waitFor();

  await print.getByRole('button', { name: 'Gérer les profils…' }).click();
  const profiles = await pageAt('mode=profiles');
  expect(await profiles.getByRole('combobox', { name: 'Format' }).locator('option:checked').textContent()).toBe('A5');
  await profiles.getByRole('button', { name: 'Dupliquer' }).click();
  await profiles.getByRole('textbox', { name: 'Nom' }).fill('Courrier');
  await profiles.getByRole('radio', { name: 'Profil appliqué à chaque impression' }).check();
  await profiles.getByRole('button', { name: 'Enregistrer', exact: true }).click();
  await profiles.getByText('Profils enregistrés.').waitFor();
  // The close event is listened for before closing is asked for, so it cannot be missed. No
  // question may hold the window open, as the profiles have just been saved.
  await Promise.all([profiles.waitForEvent('close'), askToClose(profiles)]);

  await print.evaluate(() => dispatchEvent(new Event('focus')));
  // Options of a closed list do not count as visible, so the wait is for the option to be
  // attached.
  await profile.getByText('Courrier (par défaut)').waitFor({ state: 'attached' });
  await Promise.all([print.waitForEvent('close'), askToClose(print)]);
  // The exit code stays null as long as the process has not exited.
  expect(core.process.exitCode).toBe(null);
});
