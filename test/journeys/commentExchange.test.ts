import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

const by = '/Type/Annot/F 4/T(Max)/M(D:20240506070809Z)';
/** With a stamp that only its program can draw: a black square with a white middle. */
const FIRST = handmade('A B C', {
  A: '/Annots[@note @logo]',
  C: '/Annots[@last]',
  note: `<</Subtype/Text${by}/Rect[10 170 30 190]/Contents(Relire)>>`,
  logo: `<</Subtype/Stamp${by}/Rect[100 50 200 100]/Name/Logo/AP<</N @look>>>>`,
  look: '<</Type/XObject/Subtype/Form/BBox[0 0 20 10]>> stream 0 g 0 0 20 10 re f 1 g 8 3 4 4 re f',
  last: `<</Subtype/Square${by}/Rect[10 10 30 30]>>`,
});

test('comments go from one document into another version of it, as a file and from its PDF', async () => {
  const folder = temporaryFolder();
  const [first, second, file] = ['v1.pdf', 'v2.pdf', 'v1.fdf'].map(name => join(folder, name)) as [
    string,
    string,
    string,
  ];
  writeFileSync(first, FIRST);
  writeFileSync(second, handmade('A B'));
  const program = await startProgram({ args: [first] });

  async function run(page: Page, command: string) {
    await page.getByRole('tab', { name: 'Commentaire', exact: true }).click();
    await page.getByRole('button', { name: command }).click();
  }
  async function choose(path: string, button: string) {
    const picker = await vi.waitFor(() => {
      const found = program.pages().find(page => page.url().includes('dialogs/files'));
      return found ?? Promise.reject(new Error('no file dialog'));
    });
    await picker.getByRole('textbox', { name: 'Nom du fichier :' }).fill(path);
    await Promise.all([picker.waitForEvent('close'), picker.getByRole('button', { name: button }).click()]);
  }

  const from = await program.pageShowing('Ouvert : v1.pdf');
  await run(from, 'Exporter les commentaires');
  await from.getByRole('dialog').getByText('3 commentaire(s), sans le PDF').waitFor();
  await from.getByRole('radio', { name: 'FDF — ancien' }).check();
  await from.getByRole('button', { name: 'Enregistrer…' }).click();
  await choose(file, 'Enregistrer');
  await from.getByText(`Commentaires enregistrés : ${file}`).waitFor();
  expect(existsSync(file)).toBe(true);

  program.launch([second]);
  const to = await program.pageShowing('Ouvert : v2.pdf');
  await run(to, 'Importer les commentaires');
  await choose(file, 'Ouvrir');
  await to.getByText('1 commentaire(s) importé(s), 1 ignoré(s).').waitFor();
  await run(to, 'Importer les commentaires');
  await choose(first, 'Ouvrir');
  await to.getByText('1 commentaire(s) repris de « v1.pdf »').waitFor();
  await to.keyboard.press('Control+s');
  await to.getByText('Enregistré : ').waitFor();
});
