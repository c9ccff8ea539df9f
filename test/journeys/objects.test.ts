/*
 * Follows objects that a user lays on a page: a typed text goes from the keyboard into the saved
 * file and back, and a table has to tell a text selection from a move. The first test drives the
 * whole program and reads the saved file again, while the second works in the viewer and looks
 * into its state. Places are compared in whole pixels, and polled where the page needs time to
 * catch up.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { TableBox } from '../../src/core/advancedEditor/additions/advancedExtras';
import { boxObjects } from '../../src/core/advancedEditor/layout/boxObjects';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';
import { numberedPages, openViewer } from '../viewerPage/driveViewer';

test('a text is typed on a turned page, moved and saved, and edited again once the file is opened', async () => {
  const path = join(temporaryFolder(), 'acte.pdf');
  const font = '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>';
  const Atext = '<<>> stream BT /F 12 Tf 150 100 Td (En travers) Tj ET';
  writeFileSync(path, handmade('A', { A: '/Rotate 90', font, Atext }));

  const program = await shareProgram();
  async function open() {
    program.launch([path]);
    const page = await program.pageShowing('Ouvert : acte.pdf');
    const object = page.locator('.viewer .added-object');
    return {
      page,
      object,
      place: async () => {
        // Without a box the place is 0, 0. The places expected below lie at least 20 pixels inside
        // the sheet, so polling goes on until the object is drawn.
        const { x = 0, y = 0 } = (await object.boundingBox()) ?? {};
        return [x, y].map(Math.round) as [number, number];
      },
      async save() {
        await page.keyboard.press('Control+s');
        await page.getByText(`Enregistré : ${path}`).waitFor();
      },
    };
  }

  const first = await open();
  const sheet = await first.page.locator('.viewer .page-canvas').first().boundingBox();
  const [left, top] = [Math.round(sheet?.x ?? 0) + 20, Math.round(sheet?.y ?? 0) + 40];
  await first.page.getByRole('tab', { name: 'Édition' }).click();
  await first.page.locator('.ribbon').getByRole('button', { name: 'Texte', exact: true }).click();
  await first.page.mouse.click(left, top);
  await first.page.locator('.typed-text').waitFor();
  // Ł, ź and ≤ are missing from WinAnsi, a common encoding of Latin fonts in PDF, so the saved
  // file shows whether such letters survive as well.
  await first.page.keyboard.type('Łódź ≤ 5');
  await first.page.keyboard.press('Control+Enter');
  await expect.poll(first.place).toEqual([left, top]);
  // Pressed 10, 8 inside the object and released at 40, 28: it has to end 30 further right and 20
  // further down.
  await first.page.mouse.move(left + 10, top + 8);
  await first.page.mouse.down();
  await first.page.mouse.move(left + 40, top + 28, { steps: 4 });
  await first.page.mouse.up();
  await expect.poll(first.place).toEqual([left + 30, top + 20]);
  await first.save();
  await program.closeTabs();
  expect(pdfReaders(readFileSync(path)).pages()[0]).toContain('Łódź ≤ 5');

  const again = await open();
  await expect.poll(again.place).toEqual([left + 30, top + 20]);
  await again.object.dblclick();
  await again.page.keyboard.press('End');
  await again.page.keyboard.type('0');
  // What is being typed is saved, too.
  await again.save();
  const [text] = pdfReaders(readFileSync(path)).pages();
  // The pattern finds the old text as well as the new one, so a single match proves that the edit
  // took the place of the first text.
  expect(text?.match(/Łódź ≤ 50?/g)).toEqual(['Łódź ≤ 50']);
});

test('a drag over an amount of a table selects it, and moves the whole table only with the tool for objects', async () => {
  const table: TableBox = {
    ...{ id: 'ae-table-a1', page: '', kind: 'table', x: 100, y: 200, width: 200, height: 60, size: 12 },
    cells: [
      ['Vendeur', 'Acquéreur'],
      ['185,00', '280,00'],
    ],
  };
  const objects = boxObjects(table, { view: [0, 0, 600, 800], rotation: 0 });
  const { page, box, drag, zoomTo } = await openViewer(numberedPages(1));
  await zoomTo(1);
  await page.evaluate(objects => {
    window.probe.app.doc.update(pages => pages.map(page => ({ ...page, objects })));
  }, objects);
  // Compares each left edge with where it began. Had the table been deleted, the list would be
  // empty, and its set would differ from that of 0.
  const moves = () =>
    page.evaluate(
      objects =>
        window.probe.app
          .get(window.probe.slices.documentState)
          .pages[0]?.objects.map(({ rect }, at) => Math.round(rect[0] - (objects[at]?.rect[0] ?? 0))),
      objects,
    );
  const { x, y } = await box(1);
  // With even columns and rows, the last cell spans 200 to 300 across and 230 to 260 down, so this
  // line runs through 280,00. It is 59 pixels long, which at zoom 1 moves the table by 59 points.
  const dragAmount = () => drag(x + 201, y + 242, x + 260, y + 242);
  await expect.poll(() => page.locator('.textLayer').getByText('280,00').count()).toBe(1);
  await dragAmount();
  expect(await page.evaluate(() => String(getSelection()))).toBe('280,00');
  await page.keyboard.press('Delete');
  expect(new Set(await moves())).toEqual(new Set([0]));

  await page.evaluate(() => window.probe.chooseTool('editObject'));
  await dragAmount();
  expect(new Set(await moves())).toEqual(new Set([59]));
});
