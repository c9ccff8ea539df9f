/*
 * Tests what is on disk when saving is cut short, when windows close during it, and when typing
 * goes on around it. The first two tests share a helper that starts saves in the page and returns
 * while the core is still writing, which leaves time to kill the program or close its window.
 * Versions differ by the byte that fills their middle, so one comparison tells which of them the
 * file holds, whole or not.
 */
import { readdirSync, readFileSync, watch, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { emptyPdf } from '../fixtures/pdf';
import { pdfReaders } from '../pdfReaders';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** Each takes some seconds. OSTREL_KILLS=20 asks for more than every run can wait for. */
const KILLS = Number(process.env.OSTREL_KILLS ?? 3);
/** In ms: what a save of some megabytes takes from its temporary file on. */
const SAVE_LASTS = 60;

/**
 * Works on a copy. The first and last 1000 bytes stay, so the start and the end of the PDF remain
 * readable and the versions have the same length.
 */
const version = (document: Uint8Array, letter: number) => new Uint8Array(document).fill(letter, 1000, -1000);

function folderWithDocument(size: number) {
  const folder = temporaryFolder();
  const path = join(folder, 'rapport.pdf');
  const document = emptyPdf(size);
  writeFileSync(path, document);
  return { folder, path, document };
}

/** The page saves these versions, each over the one before. Fulfilled once the core has begun to write. */
async function startSaves(page: Page, folder: string, path: string, letters: number[]) {
  // The watcher is set before the page begins, or the first temporary file could appear unseen.
  const began = new Promise<void>(resolve => {
    const watcher = watch(folder, (_event, name) => {
      if (!name?.startsWith('~ostrel-')) return;
      watcher.close();
      resolve();
    });
  });
  const saved = page.evaluate(
    async ([path, letters]) => {
      const { desktop } = window;
      const [file] = (await desktop?.readFiles([path])) ?? [];
      if (!desktop || !file) return;
      const tokens: string[] = [];
      // The same array is refilled for each version, so a chunk must be handed over before the
      // next fill. All saves are open before the first commit; the commits then leave together, in
      // the order of the letters.
      for (const letter of letters) {
        const token = await desktop.saveBegin(path, file.bytes.length, true, undefined);
        await desktop.saveChunk(token, file.bytes.fill(letter, 1000, -1000));
        tokens.push(token);
      }
      await Promise.all(tokens.map(token => desktop.saveCommit(token)));
    },
    [path, letters] as const,
  );
  // The page may not live to hear the answer.
  saved.catch(() => {});
  // Comes back while the saves still run, which is what both callers need.
  await began;
}

// The time allowed grows with the number of kills: 3 give 600 seconds.
test(
  'the core killed while it saves leaves the old file or the new one, and the next start tidies up',
  async () => {
    const { folder, path, document } = folderWithDocument(6e6);
    // Each start gets the same profile, as a user's next start would.
    const profile = temporaryFolder();
    let program = await startProgram({ profile });
    for (let kill = 1; kill <= KILLS; kill++) {
      const former = readFileSync(path);
      await startSaves(program.firstPage(), folder, path, [kill]);
      // A random moment lets the kills fall at different stages of the save.
      await pause(Math.random() * SAVE_LASTS);
      await program.cutOff();

      const found = readFileSync(path);
      // A mixture of both versions, or a shortened file, equals neither and fails. What counts as
      // old is what the former kill left, which may be the first document or a later version.
      expect(found.equals(former) || found.equals(version(document, kill))).toBe(true);
      // Listed before the next start, which removes these files. If the kill left none, the
      // journal isn't asked for anything.
      const left = readdirSync(folder).filter(name => name !== 'rapport.pdf');
      program = await startProgram({ profile });
      for (const name of left) {
        const told = new RegExp(`Fichiers temporaires d’un enregistrement interrompu retirés : 1\\.\\n.*${name}`);
        await expect.poll(program.journal).toMatch(told);
      }
      expect(readdirSync(folder)).toEqual(['rapport.pdf']);
    }
  },
  KILLS * 200_000,
);

test('the last window closed while documents are written: the program ends once all are, and tells what failed', async () => {
  const { folder, path, document } = folderWithDocument(1e5);
  const program = await startProgram();
  const page = program.firstPage();
  // They take longer than the browser needs to end.
  const letters = Array.from({ length: 500 }, (_, index) => index % 100);
  await startSaves(page, folder, path, letters);
  await page.evaluate(async path => {
    const { desktop } = window;
    // A save of no bytes, committed without a chunk, can't pass the check. It comes after the good
    // ones and must leave their last version in place.
    const token = await desktop?.saveBegin(path, 0, true, undefined);
    if (token) desktop?.saveCommit(token);
  }, path);
  await program.askToClose(page);
  await program.answer('« rapport.pdf » n’a pas passé le contrôle', 'OK');
  // An exit code of 0 and no signal: the program ended by itself, after the question was answered.
  expect(await program.core.ended).toEqual([0, null]);
  expect(readFileSync(path).equals(version(document, 99))).toBe(true);
  expect(readdirSync(folder)).toEqual(['rapport.pdf']);
});

test('the keys that follow Ctrl+Shift+S make the name, then one goes on with a note, and closing saves what is typed', async () => {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'contrat.pdf'), handmade('A'));
  const program = await startProgram({ args: ['contrat.pdf'], folder });
  const page = program.firstPage();
  // What lies over the pages comes a moment after them.
  await page.locator('.viewer .comments').waitFor({ state: 'attached' });
  await page.getByRole('tab', { name: 'Commentaire' }).click();
  await page.getByRole('button', { name: 'Note', exact: true }).click();
  await page.locator('.viewer [data-state=drawn]').click({ position: { x: 50, y: 50 } });
  const note = page.getByRole('textbox', { name: 'Commentaire', exact: true });
  await note.waitFor();
  await page.keyboard.type('Lu');
  // The keys come at once: sent from here one by one, they take longer than the file dialog.
  const typed = page.evaluate(
    () =>
      new Promise<void>(resolve => {
        const watcher = new MutationObserver(() => {
          const field = document.querySelector('.type-ahead input');
          if (!field) return;
          // Stopped first, since the insertion itself may change the document and call this
          // function again.
          watcher.disconnect();
          // Inserts into the focused field as typing does, with its input events, which setting
          // the value would not cause.
          document.execCommand('insertText', false, 'avenant.pdf');
          field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
          resolve();
        });
        watcher.observe(document.body, { childList: true });
      }),
  );
  await page.keyboard.press('Control+Shift+S');
  await typed;
  await expect.poll(() => readdirSync(folder).toSorted()).toEqual(['avenant.pdf', 'contrat.pdf']);
  // Typed without a click: the focus must have come back to the note, behind what was there
  // before.
  await page.keyboard.type(' et vu');
  expect(await note.inputValue()).toBe('Lu et vu');
  await page.keyboard.press('Control+Enter');

  await page.keyboard.press('Control+B');
  // The title is left without Enter, so closing has to take in a field that is still being edited.
  await page.locator('[role=tree] input:focus').fill('Annexe');
  await program.askToClose(page);
  await program.answer('Le document contient des modifications non enregistrées.', 'Enregistrer');
  expect(await program.core.ended).toEqual([0, null]);
  // The bookmark is looked for in avenant.pdf, as the document goes on under the name it was
  // given.
  const { qpdf } = pdfReaders(readFileSync(join(folder, 'avenant.pdf')));
  expect(qpdf('--json=1', '--json-key=outlines')).toContain('"title": "Annexe"');
});
