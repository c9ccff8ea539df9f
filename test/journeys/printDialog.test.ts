/*
 * Prints a form while its answer is still being typed and checks the sheets handed to the system's
 * dialog. nextPrint watches for the frame that the program adds and replaces its print function,
 * so that the images in it are measured instead of printed. It has to be called before printing
 * starts, and its promise is awaited only at the end.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** The width of each sheet that the system's dialog is given, in pixels, and whether anything is on it. */
const nextPrint = (page: Page) =>
  page.evaluate(() => {
    function look(sheet: HTMLImageElement) {
      const { naturalWidth: width, naturalHeight: height } = sheet;
      const context = new OffscreenCanvas(width, height).getContext('2d') as OffscreenCanvasRenderingContext2D;
      context.drawImage(sheet, 0, 0);
      // The values include alpha, so this counts on opaque sheets: a fully transparent pixel would
      // pass for ink too.
      return { width, hasInk: context.getImageData(0, 0, width, height).data.some(value => value < 100) };
    }
    return new Promise<ReturnType<typeof look>[]>(resolve =>
      new MutationObserver(() => {
        for (const { contentWindow, contentDocument } of document.querySelectorAll('iframe'))
          if (contentWindow && contentDocument)
            contentWindow.print = () => resolve(Array.from(contentDocument.images, look));
      }).observe(document.body, { childList: true }),
    );
  });

test('an answer that is still being typed is printed, on the pages that are chosen', async () => {
  const path = join(temporaryFolder(), 'fiche.pdf');
  const field = '<</Type/Annot/Subtype/Widget/F 4/Rect[20 50 280 90]/FT/Tx/T(nom)/DA(/F 20 Tf 0 g)>>';
  const form = '/AcroForm<</Fields[@nom]/DR<</Font<</F @font>>>>>>';
  writeFileSync(
    path,
    handmade('A B C', { catalog: form, A: '/Annots[@nom]', C: '/MediaBox[0 0 600 200]', nom: field }),
  );
  const page = await (await shareProgram(path)).pageShowing('champ(s) à remplir');
  const printed = nextPrint(page);

  await page.locator('.field-controls input').first().click();
  await page.keyboard.type('Durand');
  // The cursor is still in the field, so printing itself must take over the answer.
  await page.keyboard.press('Control+p');
  await page.getByText('Champs de formulaire seulement').click();
  const range = page.getByLabel('Plage de pages');
  // The undo of the dialog has nothing to take back yet, and must not go on in the form behind it.
  await range.press('Control+z');
  expect(await range.evaluate(field => field === document.activeElement)).toBe(true);
  await range.fill('3, 1');
  await page.keyboard.press('Enter');
  // Sheets come in the order typed, page 3 first: 600 points / 72 × 150 = 1250 pixels. With form
  // fields alone its letter is left out and it stays blank, while page 1 carries the answer.
  expect(await printed).toEqual([
    { width: 1250, hasInk: false },
    { width: 625, hasInk: true },
  ]);
});
