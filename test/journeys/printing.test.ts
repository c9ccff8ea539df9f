/*
 * Prints through the viewer's own dialog and examines the sheets as paper would show them.
 * keepPrints, handed to the viewer as its before step, replaces the print function of added frames
 * and stores title, markup and pictures on window. paperOf waits for these, lays the markup out as
 * a PDF in a second browser page and returns readers for it, with which the tests compare sizes,
 * positions and darkness.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { type Picture, pdfReaders } from '../pdfReaders';
import { openViewer as open } from '../viewerPage/driveViewer';

/** In place of the system's dialog: keeps what a frame would have printed, in the order of the sheets. */
function keepPrints() {
  // Runs inside the browser, so it can use nothing from this module.
  new MutationObserver(records => {
    for (const { addedNodes } of records) {
      for (const node of addedNodes) {
        if (!(node instanceof HTMLIFrameElement) || !node.contentWindow) continue;
        const { contentWindow, contentDocument } = node;
        contentWindow.print = () => {
          // Fetching begins as soon as print is called, so that the pictures are requested while
          // their blob addresses still hold.
          const pictures = Array.from(contentDocument?.images ?? [], async ({ src }) => (await fetch(src)).blob());
          Object.assign(window, { printed: [document.title, contentDocument?.documentElement.outerHTML, pictures] });
        };
      }
    }
  }).observe(document, { childList: true, subtree: true });
}

/** What the paper shows: the browser lays out the frame as it does for a printer. */
async function paperOf({ page }: Awaited<ReturnType<typeof open>>) {
  await page.waitForFunction(() => 'printed' in window);
  const [title, html] = await page.evaluate(async () => {
    const [title, html, pictures] = Reflect.get(window, 'printed') as [string, string, Promise<Blob>[]];
    let filled = html;
    for (const picture of await Promise.all(pictures)) {
      const address = await new Promise(resolve => {
        const reader = new FileReader();
        reader.onload = () => resolve(reader.result);
        reader.readAsDataURL(picture);
      });
      // Without the g flag only the first address left is replaced. As the pictures are in
      // document order and a data address does not start with blob:, each one lands in its own
      // image.
      filled = filled.replace(/blob:[^"]*/, String(address));
    }
    return [title, filled] as const;
  });
  const paper = (await page.context().browser()?.newPage()) as Page;
  await paper.setContent(html);
  const pdf = await paper.pdf({ preferCSSPageSize: true, printBackground: true });
  await paper.close();
  return { title, ...pdfReaders(pdf) };
}

test('pages arrive in the order asked for, each on its own size of paper, to a pixel', async () => {
  // A frame on whole pixels of 150 dpi, and a layer that is not for paper.
  const frame = '4.8 w 48 48 480 720 re S /OC/L BDC 200 200 100 100 re f EMC';
  const viewer = await open(
    handmade('A B C', {
      catalog: '/OCProperties<</OCGs[@layer]/D<</AS[<</Event/Print/Category[/Print]/OCGs[@layer]>>]>>>>',
      layer: '<</Type/OCG/Name(Écran)/Usage<</Print<</PrintState/OFF>>>>>>',
      A: '/MediaBox[0 0 595.2 841.92]/Resources<</Properties<</L @layer>>>>',
      Atext: `<<>> stream ${frame}`,
      B: '/Rotate 90',
    }),
    { before: keepPrints },
  );
  await viewer.command('print');
  const dialog = viewer.page.getByRole('dialog');
  await dialog.getByLabel('Plage de pages').click();
  await dialog.getByLabel('Plage de pages').fill('3, 1-2');
  await dialog.getByRole('button', { name: 'Imprimer…' }).click();

  const { title, picture } = await paperOf(viewer);
  const shown = [1, 2, 3].map(number => picture(number));
  expect(title).toBe('a');
  // At 150 pixels an inch, page 1 is 595.2 / 72 × 150 = 1240 wide. The sheets are pages 3, 1 and
  // 2, and the turned page 2 has width and height swapped.
  expect(shown.map(({ width, greys }) => [width, greys.length / width])).toEqual([
    [625, 417],
    [1240, 1754],
    [417, 625],
  ]);
  // The frame is 10 pixels wide, and the browser may put a sheet half a pixel lower.
  const ink = edgesOf(shown[1] as Picture);
  // The line is 4.8 points thick, so its outer left edge is at 48 − 2.4 = 45.6 points, or pixel
  // 95. The right edge at 530.4 points is 1105, which makes 1104 the last dark pixel.
  for (const [edge, at] of Object.entries({ left: 95, right: 1104, top: 149, bottom: 1658 })) {
    expect(Math.abs(ink[edge as keyof typeof ink] - at), edge).toBeLessThanOrEqual(1);
  }
});

/**
 * Dark pixels are found in rising order, row by row, so the first and the last give top and
 * bottom, while the columns have to be sorted. Without ink, all four edges are 0.
 */
function edgesOf({ width, greys }: Picture) {
  const ink = [...greys.keys()].filter(at => (greys[at] ?? 255) < 128);
  const columns = ink.map(at => at % width).sort((a, b) => a - b);
  const row = (at = 0) => Math.floor(at / width);
  return { left: columns[0] ?? 0, right: columns.at(-1) ?? 0, top: row(ink[0]), bottom: row(ink.at(-1)) };
}

test('pages that can only be looked at are printed as the screen shows them, with their comments', async () => {
  const square = (color: string) => `<</Type/XObject/Subtype/Form/BBox[0 0 50 50]>> stream ${color} rg 0 0 50 50 re f`;
  const readable = handmade('A B C', {
    A: '/Rotate 90/MediaBox[0 0 300 200]/Annots[@note]',
    Atext: '<<>> stream 20 20 50 50 re f',
    look: square('0 0 0'),
    note: '<</Type/Annot/Subtype/Square/F 4/Rect[120 20 170 70]/AP<</N @look>>>>',
  });
  // The count now says two while there are three pages, which gets the file marked as damaged. The
  // new text is as long as the one it replaces, so byte offsets in the file stay right.
  const text = Buffer.from(readable).toString('latin1').replace('/Count 3', '/Count 2');
  const viewer = await open(Buffer.from(text, 'latin1'), { before: keepPrints });
  const damaged = await viewer.page.evaluate(() => {
    const { app, slices } = window.probe;
    return app.get(slices.documentState).sources[0]?.damaged;
  });
  expect(damaged).toBe(true);

  await viewer.command('print');
  await viewer.page.getByRole('dialog').getByRole('button', { name: 'Imprimer…' }).click();
  const { picture } = await paperOf(viewer);
  const [first, second] = [picture(1), picture(2)];
  // Takes points from the top left of the turned sheet, which is 200 wide, so one point is 417 /
  // 200 = 2.085 pixels.
  const isBlack = (x: number, y: number) => {
    const pixels = first.width / 200;
    return (first.greys[Math.round(y * pixels) * first.width + Math.round(x * pixels)] ?? 255) < 64;
  };
  expect([first.width, second.width]).toEqual([417, 625]);
  // After /Rotate 90 a page point (x, y) lies y to the right and x down: the comment's centre
  // (145, 45) is looked for at (45, 145), and (95, 45), between the two squares, is bare paper.
  expect({ drawn: isBlack(45, 45), comment: isBlack(45, 145), paper: isBlack(45, 95) }).toEqual({
    drawn: true,
    comment: true,
    paper: false,
  });
});
