import { expect, test } from 'vitest';
import { numberedPages, serveViewer } from '../viewerPage/driveViewer';
import { onFirstPage, type Point } from '../viewerPage/firstPage';

const open = serveViewer();

/** Two lines of text at the top left, 100 points from each edge, and a black square of 100 points below. */
const PAGE =
  '<<>> stream BT /F 20 Tf 100 680 Td (Un premier) Tj 0 -24 Td (et second) Tj ET 0 g 300 300 100 100 re f';

async function start(rotate = '') {
  const viewer = await onFirstPage(await open(numberedPages(2, { P1text: PAGE, P1: rotate })));
  const { page } = viewer;
  await page.getByText('Un premier').waitFor();
  return {
    ...viewer,
    bar: page.getByRole('toolbar', { name: 'Zone tracée' }),
    selected: () => page.evaluate(() => getSelection()?.toString().replace(/\s+/g, ' ')),
  };
}

const DRAGS: [string, from: Point, to: Point, zone: boolean, selected: string][] = [
  ['from blank paper', [250, 350], [450, 550], true, ''],
  ['from a margin', [20, 110], [500, 115], false, 'Un premier'],
  ['over two lines', [101, 112], [500, 145], true, 'Un premier et second'],
  ['too flat', [250, 350], [450, 353], false, ''],
];

test.each(DRAGS)('a drag %s', async (_, from, to, zone, text) => {
  const { draw, bar, selected, status } = await start();
  await draw(from, to);
  expect([await bar.isVisible(), await selected(), await status()]).toEqual([zone, text, '']);
});
