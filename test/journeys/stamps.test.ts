/*
 * A ready-made stamp is dragged from the panel onto the first page, for an upright page, a turned
 * page and a turned view. The view is set and the panel opened first, as both shift the page; only
 * then are positions measured.
 */
import { expect, test } from 'vitest';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';
import { onFirstPage } from '../viewerPage/firstPage';

/**
 * A precision of 0 accepts less than half a point of difference.
 */
const near = (numbers: readonly number[]) => numbers.map(number => expect.closeTo(number, 0));

/** The middle of what is dropped 300 points to the right and 100 down from the corner of a page of 600 × 800. */
test.each([
  ['an upright page', '', [], [300, 700], 0],
  ['a page that lies on its side', '/Rotate 90', [], [100, 300], 90],
  ['a turned view with two pages side by side', '', ['rotateViewLeft', 'twoPages'], [500, 500], 270],
] as const)(
  'on %s, a stamp from the panel stands upright where it is dropped',
  async (_, rotate, view, middle, turn) => {
    const viewer = await open(numberedPages(2, { P1: rotate }), { query: '?frame', width: 1500 });
    for (const command of view) await viewer.command(command);
    // It takes more room than the pages, which move.
    await viewer.page.getByRole('button', { name: 'Tampons', exact: true }).click();
    const { page, at, comments, status } = await onFirstPage(viewer, 0.8);
    const tile = page.getByRole('button', { name: 'CONFIDENTIEL', exact: true });
    const { x, y } = (await tile.boundingBox()) as DOMRect;
    await page.mouse.move(x + 5, y + 5);
    await page.mouse.down();
    // The view is at 0.8, so 240 and 80 on the screen are 300 and 100 points. On the upright page,
    // 800 high and measured from below, that is 300, 700.
    await page.mouse.move(...at([240, 80]), { steps: 5 });
    await page.mouse.up();
    await expect.poll(status).toMatch(/«\sCONFIDENTIEL\s» posé, page 1/);

    const [stamp] = await comments();
    const [x1, y1, x2, y2] = stamp?.kind === 'stamp' ? stamp.rect : [0, 0, 0, 0];
    expect([[(x1 + x2) / 2, (y1 + y2) / 2], stamp]).toMatchObject([near(middle), { rotation: turn }]);
  },
);
