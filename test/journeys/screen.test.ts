import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { emptyPdf } from '../fixtures/pdf';
import { startProgram } from '../program';
import { startScreen } from '../screen';
import { temporaryFolder } from '../temporaryFolder';

test.runIf(process.platform === 'linux')('a window has one entry, its title, and every key first', async () => {
  const screen = await startScreen();
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'rapport.pdf'), emptyPdf());
  const program = await startProgram({ args: ['rapport.pdf'], folder, display: screen.display });
  const page = await program.pageShowing('rapport.pdf');
  await expect.poll(screen.windows, { timeout: 5000 }).toEqual(['rapport.pdf — Ostrel PDF']);

  await page.evaluate(() => window.desktop?.setDirty(true, 'rapport.pdf', true, undefined));
  await expect.poll(screen.windows, { timeout: 5000 }).toEqual(['• rapport.pdf — Ostrel PDF']);

  await page.evaluate(() => {
    window.addEventListener('keydown', event => {
      event.preventDefault();
      document.body.append(` ${event.key}`);
    });
  });
  for (const keys of ['ctrl+n', 'ctrl+t', 'ctrl+w']) screen.press(keys);
  await expect.poll(() => page.locator('body').innerText()).toMatch(/n Control t Control w$/);
  expect(screen.windows()).toEqual(['• rapport.pdf — Ostrel PDF']);
});
