/*
 * Starts the program with a print folder, closes its last window twice, and checks that the same
 * process opens a window for a file and then for a print. The session file in the profile tells
 * how many windows are left.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { startProgram } from '../program';
import { systemTemporaryFolder, temporaryFolder } from '../temporaryFolder';

test('with the printer the program outlives its last window, and opens for the next file and the next print', async () => {
  systemTemporaryFolder();
  const spool = temporaryFolder();
  // Set before the start, since a process gets its environment when it is launched.
  vi.stubEnv('OSTREL_SPOOL', spool);
  const { core, profile, firstPage, launch, pages } = await startProgram();
  const windowsNoted = () => JSON.parse(readFileSync(join(profile, 'journal/session-en-cours.json'), 'utf8')).fenetres;
  // The rejection makes waitFor try again, and names the missing address if time runs out.
  const pageAt = (address: string) =>
    vi.waitFor(() => pages().find(page => page.url().includes(address)) ?? Promise.reject(new Error(address)));
  async function close(page: Page) {
    // The answer is dropped with void, because the window may be gone before it comes.
    await page.evaluate(() => void window.desktop?.closeWindow());
    await expect.poll(windowsNoted).toBe(0);
  }
  await close(firstPage());

  const file = join(temporaryFolder(), 'devis.pdf');
  writeFileSync(file, handmade('A'));
  // This second launch ends by itself; the window appears in the first process, whose pages are
  // searched next.
  await launch([file]).ended;
  const page = await pageAt('/interface');
  await expect.poll(() => page.title()).toContain('devis.pdf');
  await close(page);

  writeFileSync(join(spool, 'impression-1.pdf'), handmade('A'));
  await pageAt('/printWindow');
  // A null exit code means the first process still runs.
  expect(core.process.exitCode).toBe(null);
});
