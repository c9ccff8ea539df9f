import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { startProgram } from '../program';
import { systemTemporaryFolder, temporaryFolder } from '../temporaryFolder';

test('settings for a print are kept in its profile, and nothing that was changed closes with its window unasked', async () => {
  systemTemporaryFolder();
  const spool = temporaryFolder();
  vi.stubEnv('OSTREL_SPOOL', spool);
  const { askToClose, pages } = await startProgram();
  const windowOf = (mode: string) =>
    vi.waitFor(() => pages().find(page => page.url().includes(`mode=${mode}`)) ?? Promise.reject(new Error(mode)));
  writeFileSync(join(spool, 'impression-1.pdf'), handmade('A'));

  const print = await windowOf('job');
  const profile = print.getByRole('combobox', { name: 'Profil', exact: true });
  const format = print.getByRole('combobox', { name: 'Format', exact: true });
  await format.selectOption('A5');
  await askToClose(print);
  await print.getByRole('dialog', { name: 'Fermer la fenêtre ?' }).getByRole('button', { name: 'Annuler' }).click();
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
  const profiles = await windowOf('profiles');
  expect(await profiles.getByRole('combobox', { name: 'Format' }).locator('option:checked').textContent()).toBe('A5');
  await profiles.getByRole('button', { name: 'Dupliquer' }).click();
  await profiles.getByRole('textbox', { name: 'Nom' }).fill('Courrier');
  await profiles.getByRole('radio', { name: 'Profil appliqué à chaque impression' }).check();
  await profiles.getByRole('button', { name: 'Enregistrer', exact: true }).click();
  await profiles.getByText('Profils enregistrés.').waitFor();
  await Promise.all([profiles.waitForEvent('close'), askToClose(profiles)]);

  await print.evaluate(() => dispatchEvent(new Event('focus')));
  await profile.getByText('Courrier (par défaut)').waitFor({ state: 'attached' });
  await Promise.all([print.waitForEvent('close'), askToClose(print)]);
});
