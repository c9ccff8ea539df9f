/*
 * Asks the running program to save three small files into a folder that already holds one of their
 * names, and answers its dialogs as a user would. The save is begun inside the page and awaited
 * only at the end, because it can't finish before the folder is chosen and the replacement agreed
 * to.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('what a page has made goes into the folder that the user chooses, over a file there only when he agrees', async () => {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'partie 1.pdf'), 'ancien');
  const program = await startProgram();
  const saving = program.firstPage().evaluate(() => {
    const parts = ['partie 1.pdf', 'partie 2.pdf', 'Partie 2.pdf'];
    const files = parts.map((name, index) => ({ name, bytes: new Uint8Array([48 + index]) }));
    return window.desktop?.saveFilesToFolder('Dossier des parties', files);
  });

  const dialog = await vi.waitFor(() => {
    const page = program.pages().find(page => page.url().includes('dialogs/files'));
    if (!page) throw new Error('no dialog');
    return page;
  });
  await dialog.getByLabel('Dossier :', { exact: true }).fill(folder);
  await dialog.getByRole('button', { name: 'Choisir ce dossier' }).click();
  await program.answer('1 fichier(s) du même nom', 'Remplacer');

  expect(await saving).toBe(folder);
  const saved = readdirSync(folder).map(name => [name, readFileSync(join(folder, name), 'utf8')]);
  // Each file holds one digit, as 48 + index is the code of '0', '1' or '2'; so '0' shows that
  // 'ancien' was replaced. 'Partie 2.pdf' differs from its neighbour by case alone.
  expect(Object.fromEntries(saved)).toEqual({ 'partie 1.pdf': '0', 'partie 2.pdf': '1', 'Partie 2 (2).pdf': '2' });
});
