import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

const SHOTS = '/work/tmp/editing';

test('explore', async () => {
  const path = join(temporaryFolder(), 'papier.pdf');
  writeFileSync(path, handmade('A B', { A: '/MediaBox[0 0 600 800]', B: '/Rotate 90/MediaBox[0 0 600 800]' }));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : papier.pdf');
  page.on('console', line => console.log(line.type(), line.text()));
  page.on('pageerror', error => console.log('ERR', error));
  await page.getByRole('tab', { name: 'Formulaires' }).click();
  await page.screenshot({ path: `${SHOTS}/1.png` });
  const tool = (name: string) => page.getByRole('button', { name, exact: true }).last();
  await tool('Zone de texte').click();
  const sheet = await page.locator('.viewer-page').first().boundingBox();
  const [left, top] = [Math.round(sheet?.x ?? 0), Math.round(sheet?.y ?? 0)];
  async function drag(from: readonly number[], by: readonly [number, number]) {
    const [x = 0, y = 0] = from;
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(x + by[0], y + by[1], { steps: 4 });
    await page.mouse.up();
  }
  await drag([left + 50, top + 50], [150, 30]);
  await page.getByRole('dialog').waitFor();
  await page.screenshot({ path: `${SHOTS}/2.png` });
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.waitForTimeout(500);
  await page.screenshot({ path: `${SHOTS}/3.png` });
  await tool('Modifier les champs').click();
  await page.waitForTimeout(500);
  await page.screenshot({ path: `${SHOTS}/4.png` });
  expect(1).toBe(1);
});
