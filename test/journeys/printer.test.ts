/*
 * Puts PDFs into a spool folder, one before the program starts and one while it runs, and saves
 * each from its own window. In between, the program is cut off with both prints still unsaved. The
 * second start uses the same profile folder and must show both again, although the spool is empty
 * by then.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { clickToClose, startProgram } from '../program';
import { systemTemporaryFolder, temporaryFolder } from '../temporaryFolder';

/**
 * The text goes into a PDF string as it is, so it must not hold backslashes or unbalanced
 * parentheses.
 */
const letter = (text: string) =>
  handmade('Lettre', {
    resources: '<</Font<</F @font>>>>',
    Lettretext: `<<>> stream BT /F 10 Tf 20 20 Td (${text}) Tj ET`,
  });

test('what any program prints becomes a PDF, though the program was ended meanwhile', async () => {
  systemTemporaryFolder();
  const folder = temporaryFolder();
  const spool = join(folder, 'Spool');
  mkdirSync(spool);
  vi.stubEnv('OSTREL_SPOOL', spool);
  onTestFinished(() => void vi.unstubAllEnvs());
  const print = (name: string, text: string) => writeFileSync(join(spool, name), letter(text));
  const profile = join(folder, 'profil');
  mkdirSync(profile);

  print('impression-1.pdf', 'Avant le demarrage');
  const first = await startProgram({ profile });
  await first.pageShowing('Impression reçue');
  print('impression-2.pdf', 'Pendant le travail');
  // An empty folder means that both files have been taken in, so the next start cannot simply find
  // them here again.
  await expect.poll(() => readdirSync(spool)).toEqual([]);
  await first.cutOff();

  const { pages, pageShowing, fileDialog } = await startProgram({ profile });
  for (const [name, text] of [
    ['Impression', 'Avant le demarrage'],
    ['Impression (2)', 'Pendant le travail'],
  ] as const) {
    const window = await vi.waitFor(async () => {
      const titles = await Promise.all(pages().map(page => page.title()));
      // Without a match the index is -1, which gives no page, and the rejection makes waitFor try
      // again.
      const at = titles.indexOf(`Impression «\u00a0${name}\u00a0» — Ostrel PDF`);
      return pages()[at] ?? Promise.reject(new Error(name));
    });
    await window.getByRole('button', { name: 'Créer le PDF' }).click();
    const dialog = await fileDialog();
    const path = join(folder, `${text}.pdf`);
    await dialog.getByRole('textbox', { name: 'Nom du fichier :' }).fill(path);
    await clickToClose(dialog.getByRole('button', { name: 'Enregistrer' }));
    await pageShowing(`${text}.pdf`);
    expect(pdfReaders(readFileSync(path)).pages()).toEqual([text]);
  }
});
