/*
 * Lays a form field over a large part of the page and goes through the placing tools on top of it.
 * Each round places a comment, types, selects it and deletes it, so the next tool starts from an
 * empty page.
 */
import { expect, test } from 'vitest';
import { numberedPages, openViewer } from '../viewerPage/driveViewer';

const PLACED = ['note', 'freetext', 'callout', 'stamp', 'rectangle', 'ink'] as const;

test.each(['', '/Rotate 90'])(
  'a tool in hand comes before the fields, and what it has placed there can be taken: %s',
  async turn => {
    const { page, drag, settled } = await openViewer(
      numberedPages(1, {
        catalog: '/AcroForm<</Fields[@avis]/DR<</Font<</F @font>>>>/DA(/F 20 Tf 0 g)>>',
        P1: `/Annots[@avis]${turn}`,
        avis: '<</Type/Annot/Subtype/Widget/F 4/Rect[50 200 550 700]/FT/Tx/T(avis)>>',
      }),
    );
    const field = page.getByTitle('avis');
    const { x, y } = (await field.boundingBox()) as DOMRect;
    const placed = () =>
      page.evaluate(() => {
        const { pages, extras } = window.probe.app.get(window.probe.slices.documentState);
        return [pages[0]?.annotations.length, pages[0]?.objects.length, Object.keys(extras.formValues).length];
      });

    for (const tool of PLACED) {
      // This gives the field the focus first, so typing that slipped past the tool would show up
      // in the form values.
      await field.click({ position: { x: 200, y: 200 } });
      await page.evaluate(tool => window.probe.chooseTool(tool), tool);
      // The drag ends at its upper left corner, and the click at 42, 42 below hits the comment
      // just inside that corner.
      await drag(x + 140, y + 90, x + 40, y + 40);
      await page.keyboard.type('Vu');
      // Beside the page: what was typed is done.
      await page.mouse.click(186, 700);
      await page.evaluate(() => window.probe.chooseTool('select'));
      await settled();
      expect([tool, ...(await placed())]).toEqual([tool, 1, 0, 0]);

      await page.mouse.click(x + 42, y + 42);
      await page.keyboard.press('Delete');
      expect([tool, ...(await placed())]).toEqual([tool, 0, 0, 0]);
    }
    // A text is what the field is for.
    await page.evaluate(() => window.probe.chooseTool('addText'));
    // With this tool the same place belongs to the field again, and the typed text becomes its
    // value.
    await page.mouse.click(x + 42, y + 42);
    await page.keyboard.type('Favorable');
    expect(await field.inputValue()).toBe('Favorable');
  },
);
