/*
 * Copies the look of a title to one word, types a size for another, saves, and reads fonts and
 * colours back from the file with the program's own core. Positions are given in points of the
 * page and turned into pixels of the window at each click. Both changes fall in the same
 * paragraph, so its words must end up with different looks.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openPdf } from '../../src/core/pdf/openPdf';
import { textBlocks } from '../../src/core/text/lines/textBlocks';
import { readPageText } from '../../src/core/text/readPageText';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

const MINUTES = handmade('A', {
  A: '/MediaBox[0 0 600 800]',
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  bold: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font/B @bold>>>>',
  Atext: `<<>> stream BT 1 0 0 rg /B 18 Tf 60 740 Td (Conseil municipal) Tj ET
    BT 0 g /F 12 Tf 60 680 Td (La commission adopte le budget) Tj ET`,
});

test('a word takes the look of a title and another a typed size, and the file has both', async () => {
  const path = join(temporaryFolder(), 'compte rendu.pdf');
  writeFileSync(path, MINUTES);
  const program = await shareProgram(path);
  const page = await program.pageShowing('compte rendu.pdf');
  await page.getByRole('button', { name: 'Rendre éditable' }).first().click();
  await page.getByRole('button', { name: 'Convertir' }).click();

  const sheet = page.locator('.advanced-editor .viewer-page').first();
  // Points count from the bottom left, pixels from the top left. With a sheet 900 pixels wide the
  // scale is 1.5, and (100, 745) lies 150 pixels right of its corner and 82.5 below. The sheet is
  // measured at each call, as it may have moved.
  const pixelOf = async (x: number, y: number) => {
    const box = await sheet.boundingBox();
    const scale = (box?.width ?? 0) / 600;
    return [(box?.x ?? 0) + x * scale, (box?.y ?? 0) + (800 - y) * scale] as const;
  };
  const typed = page.locator('.typed-paragraph[contenteditable]');
  // Clicks again until the wanted paragraph is open. The short timeout and the empty string turn
  // "none open yet" into another try instead of a failure.
  const open = (x: number, y: number, text: string) =>
    expect
      .poll(async () => {
        await page.mouse.click(...(await pixelOf(x, y)));
        return typed.textContent({ timeout: 200 }).catch(() => '');
      })
      .toBe(text);
  const selected = () => page.evaluate(() => getSelection()?.toString());

  await open(100, 745, 'Conseil municipal');
  await page.getByRole('button', { name: 'Reproduire la mise en forme' }).click();
  await open(200, 684, 'La commission adopte le budget');
  // The look was taken with the caret in the title, and this double click on `commission` gives it
  // to that word.
  await page.mouse.dblclick(...(await pixelOf(100, 684)));
  await page.getByText('Mise en forme reproduite.').waitFor();

  await typed.press('End');
  await typed.press('Control+Shift+ArrowLeft');
  // The program hears of a selection once it is drawn.
  await page.evaluate(() => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))));
  // The size is typed with a decimal comma, and the file must say 15.5.
  await page.getByRole('combobox', { name: 'Taille' }).fill('15,5');
  await page.keyboard.press('Enter');
  // Typing in the size field must not lose the selected word.
  await expect.poll(selected).toBe('budget');
  await page.keyboard.press('Control+s');
  await program.pageShowing('Enregistré');

  const blocks = textBlocks(readPageText((await openPdf(readFileSync(path))).getPage(0)));
  const minutes = blocks.find(({ flowText }) => flowText === 'La commission adopte le budget');
  const looks = minutes?.spans.map(({ start, end, size, bold, color }) => [
    minutes.flowText.slice(start, end).trim(),
    `${size} ${bold} ${color}`,
  ]);
  // Other words of the line may be listed too. If the paragraph is not found, the empty object
  // fails here.
  expect(Object.fromEntries(looks ?? [])).toMatchObject({
    commission: '18 true 1,0,0',
    budget: '15.5 false 0,0,0',
  });
});
