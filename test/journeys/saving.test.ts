import { readdirSync, readFileSync, watch, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { emptyPdf } from '../fixtures/pdf';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** Each takes two seconds. OSTREL_KILLS=20 asks for more than every run can wait for. */
const KILLS = Number(process.env.OSTREL_KILLS ?? 3);
/** In ms: what a save of some megabytes takes from its temporary file on. */
const SAVE_LASTS = 60;

const version = (document: Uint8Array, letter: number) => new Uint8Array(document).fill(letter, 1000, -1000);

function folderWithDocument(size: number) {
  const folder = temporaryFolder();
  const path = join(folder, 'rapport.pdf');
  const document = emptyPdf(size);
  writeFileSync(path, document);
  return { folder, path, document };
}

/** The page saves its next version. Fulfilled once the core has begun to write. */
async function startSave(page: Page, folder: string, path: string, letter: number) {
  const began = new Promise<void>(resolve => {
    const watcher = watch(folder, (_event, name) => {
      if (!name?.startsWith('~ostrel-')) return;
      watcher.close();
      resolve();
    });
  });
  const saved = page.evaluate(
    async ([path, letter]) => {
      const { desktop } = window;
      const [file] = (await desktop?.readFiles([path])) ?? [];
      if (!desktop || !file) return;
      const bytes = file.bytes.fill(letter, 1000, -1000);
      const token = await desktop.saveBegin(path, bytes.length, true);
      for (let at = 0; at < bytes.length; at += 8 << 20) {
        await desktop.saveChunk(token, bytes.subarray(at, at + (8 << 20)));
      }
      return desktop.saveCommit(token);
    },
    [path, letter] as const,
  );
  // The page may not live to hear the answer.
  saved.catch(() => {});
  await began;
}

test(
  'the core killed while it saves leaves the old file or the new one, and the next start tidies up',
  async () => {
    const { folder, path, document } = folderWithDocument(6e6);
    const profile = temporaryFolder();
    let program = await startProgram({ profile });
    for (let kill = 1; kill <= KILLS; kill++) {
      const former = readFileSync(path);
      await startSave(program.firstPage(), folder, path, kill);
      await pause(Math.random() * SAVE_LASTS);
      await program.cutOff();

      const found = readFileSync(path);
      expect(found.equals(former) || found.equals(version(document, kill))).toBe(true);
      const left = readdirSync(folder).filter(name => name !== 'rapport.pdf');
      program = await startProgram({ profile });
      for (const name of left) {
        const told = new RegExp(`Fichiers temporaires d’un enregistrement interrompu retirés : 1\\.\\n.*${name}`);
        await expect.poll(program.journal, { timeout: 5000 }).toMatch(told);
      }
      expect(readdirSync(folder)).toEqual(['rapport.pdf']);
    }
  },
  60_000 + KILLS * 10_000,
);

test('the last window closed while its document is written: the program ends with the file whole', async () => {
  const { folder, path, document } = folderWithDocument(80e6);
  const program = await startProgram();
  const page = program.firstPage();
  await startSave(page, folder, path, 1);
  await program.askToClose(page);
  expect(await program.core.ended).toEqual([0, null]);
  expect(readFileSync(path).equals(version(document, 1))).toBe(true);
  expect(program.journal()).toMatch(/rapport\.pdf · 76 Mo · .* · réussi/);
});
