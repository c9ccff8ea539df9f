/*
 * Puts text boxes, shapes and tables on a page and checks how they are typed in, moved, deleted
 * and brought back. `openEditor` gets the viewer as far as the ribbon's insertion tab, the mouse
 * and keyboard then act as a user would, and the results are read from the state of the app
 * through `window.probe` or from what is drawn. The page is turned by 90 degrees, so positions are
 * those of the page as it is seen.
 */
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { openViewer as open } from '../viewerPage/driveViewer';

/** A turned page with a line of text. */
const LETTER = handmade('P', {
  P: '/MediaBox[0 0 600 800]/Rotate 90',
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  Ptext: '<<>> stream BT /F 12 Tf 0 1 -1 0 100 100 Tm (Fait au Mans) Tj ET',
});

async function openEditor() {
  const viewer = await open(LETTER, { query: '?frame' });
  const { page, command } = viewer;
  await command('advancedEdit');
  await page.getByRole('button', { name: 'Convertir' }).click();
  const sheet = page.locator('.advanced-editor .viewer-page').first();
  await sheet.locator('.advanced-paragraphs').waitFor();
  await page.getByRole('tab', { name: 'Insertion' }).click();
  // Measured once: `drag` counts from this corner, so the sheet must not scroll or move
  // afterwards.
  const { x, y } = (await sheet.boundingBox()) ?? { x: 0, y: 0 };
  return {
    ...viewer,
    keyboard: page.keyboard,
    button: (name: string) => page.locator('.ribbon').getByRole('button', { name, exact: true }),
    box: page.locator('.advanced-box'),
    async drag(from: readonly [number, number], to: readonly [number, number]) {
      await page.mouse.move(x + from[0], y + from[1]);
      await page.mouse.down();
      // The steps give the page moves in between, as a hand would, and not one jump.
      await page.mouse.move(x + to[0], y + to[1], { steps: 4 });
      await page.mouse.up();
    },
    cells: () =>
      page.evaluate(() =>
        (window.probe.app.get(window.probe.slices.documentState).additions?.boxes ?? []).flatMap(box =>
          box.kind === 'table' ? box.cells : [],
        ),
      ),
    // A text box is told by its text, any other by its rounded position and size: `[x, y, width,
    // height]`.
    boxes: () =>
      page.evaluate(() =>
        (window.probe.app.get(window.probe.slices.documentState).additions?.boxes ?? []).map(box =>
          box.kind === 'text' ? box.text : [box.x, box.y, box.width, box.height].map(Math.round),
        ),
      ),
  };
}

test('a text box is typed, left and moved by keys, and one goes on typing after a click on a tab, or a dialog', async () => {
  const { page, keyboard, button, box, boxes } = await openEditor();
  await button('Zone de texte').click();
  await keyboard.type('Total : ');
  // Nothing is pressed in the box again after this click, nor after the dialog below: the caret
  // must have stayed there for `3 ` and ` net` to arrive.
  await page.getByRole('tab', { name: 'Édition avancée' }).click();
  await keyboard.type('3 ');
  await page.getByRole('tab', { name: 'Insertion' }).click();
  await button('Symbole').click();
  await page.getByRole('button', { name: '€', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();
  await keyboard.type(' net');
  // Ends the typing but leaves the box selected, so that the arrow and Delete act on the box and
  // not on its letters.
  await keyboard.press('Escape');
  expect(await boxes()).toEqual(['Total : 3 € net']);
  const before = await box.boundingBox();
  await keyboard.press('Shift+ArrowDown');
  await expect.poll(async () => (await box.boundingBox())?.y).toBeGreaterThan((before?.y ?? 0) + 5);
  await keyboard.press('Delete');
  expect(await boxes()).toEqual([]);
  await keyboard.press('Control+z');
  expect(await boxes()).toEqual(['Total : 3 € net']);
});

test('a shape is drawn, and dragged by its line', async () => {
  const { page, button, drag, boxes } = await openEditor();
  await button('Formes').click();
  await page.getByRole('menuitem', { name: 'Rectangle', exact: true }).click();
  await drag([60, 60], [260, 160]);
  expect(await boxes()).toEqual([[60, 60, 200, 100]]);
  await page.keyboard.press('Escape');
  // The left edge runs along x = 60 from 60 to 160, so the press at (60, 100) meets the line. The
  // move by 30 and 40 takes the corner from (60, 60) to (90, 100), and the size stays.
  await drag([60, 100], [90, 140]);
  expect(await boxes()).toEqual([[90, 100, 200, 100]]);
});

test('a cell that is pressed can be typed, also after one that was left as it is, and keeps the tab of its table', async () => {
  const { page, keyboard, button, box, cells } = await openEditor();
  await button('Tableau').click();
  await page.getByRole('button', { name: 'Insérer', exact: true }).click();
  await keyboard.type('Poste');
  const { x, y, width, height } = (await box.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  // The middle of a table of three by three is its central cell, which is left untouched. A sixth
  // of the width at half the height is then the first cell of the second row.
  await page.mouse.click(x + width / 2, y + height / 2);
  await page.mouse.click(x + width / 6, y + height / 2);
  await keyboard.type('Prix');
  await keyboard.press('ArrowRight');
  expect(await cells()).toEqual([
    ['Poste', '', ''],
    ['Prix', '', ''],
    ['', '', ''],
  ]);
  await button('Insérer une ligne').click();
  // Four rows, three columns. `\s` also takes the no-break space that French sets before a colon.
  await expect.poll(() => box.getByRole('button').getAttribute('aria-label')).toMatch(/^Tableau\s: 4 × 3$/);
});
