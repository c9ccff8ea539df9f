/*
 * Draws comments with the pointer and the keyboard, then reads them back from the document to
 * compare kind, place and undo steps. Pointer places count downwards from the top left of the page
 * as seen, whereas comments are stored in PDF coordinates, which count upwards from the bottom
 * left; on an upright page of 800 points, 100 from the top is therefore stored as 700. The last
 * test goes the other way: it puts ready-made comments into the document and compares the screen
 * with the saved file.
 */
import { expect, test } from 'vitest';
import type { Annotation } from '../../src/core/comments/annotation';
import { annotationBounds, geometryBounds } from '../../src/core/comments/shape/bounds';
import { type Picture, pdfReaders, strayInk } from '../pdfReaders';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';
import { onFirstPage, type Point } from '../viewerPage/firstPage';

/** A page of 600 × 800 points at 100 %. */
const openPage = async (entries: Record<string, string> = {}) => onFirstPage(await open(numberedPages(2, entries)));

/**
 * With 0 digits, closeTo accepts a difference below 0.5, which leaves room for the rounding of
 * pointer places.
 */
const near = (numbers: readonly number[]) => numbers.map(number => expect.closeTo(number, 0));

// The last entry of each row turns a pointer place into PDF coordinates. [300, 100] becomes [300,
// 700] on the upright page; on the turned one the axes change places and it becomes [100, 300].
test.each([
  ['an upright page', '', ([x, y]: Point): Point => [x, 800 - y]],
  ['a page that lies on its side', '/Rotate 90', ([x, y]: Point): Point => [y, x]],
])('on %s each tool draws where the pointer goes, and one step takes it back', async (_page, rotate, place) => {
  const { choose, draw, comments, undo } = await openPage({ P1: rotate });
  const drawn: Record<string, object> = {};
  const tools = [
    'rectangle',
    'ellipse',
    'line',
    'arrow',
    'polygon',
    'polyline',
    'ink',
    'highlightArea',
    'stamp',
  ] as const;
  // Undo empties the page after each tool, so the next round finds just its own comment. It also
  // proves that one drawing is one step.
  for (const tool of tools) {
    await choose(tool);
    await draw([300, 100], [400, 150]);
    const [comment, ...others] = await comments();
    // The tool for highlighting an area makes an ordinary highlight, so its name differs from the
    // kind that is stored.
    expect([comment?.kind, others]).toEqual([tool === 'highlightArea' ? 'highlight' : tool, []]);
    drawn[tool] = comment as Annotation;
    await undo();
    expect(await comments()).toEqual([]);
  }

  const [from, to] = [place([300, 100]), place([400, 150])];
  // A rectangle is stored with its lower corner first, whichever way the drag went. Upright, the
  // drag gives [300, 650, 400, 700]; on the turned page it gives [100, 300, 150, 400].
  const rect = near([
    Math.min(from[0], to[0]),
    Math.min(from[1], to[1]),
    Math.max(from[0], to[0]),
    Math.max(from[1], to[1]),
  ]);
  const [start, end] = [near(from), near(to)];
  // The keys 0 and 4 demand that the stroke's fifth point is where the drag ended. The stamp is
  // turned with the page, so that its label reads upright on the screen.
  expect(drawn).toMatchObject({
    rectangle: { rect },
    ellipse: { rect },
    line: { from: start, to: end },
    arrow: { from: start, to: end },
    polygon: { points: { length: 4 } },
    polyline: { points: [start, end] },
    ink: { strokes: [{ 0: start, 4: end }] },
    highlightArea: { quads: [rect], opacity: 0.4 },
    stamp: { rect, rotation: rotate ? 90 : 0, label: 'APPROUVÉ' },
  });
});

test('without a mouse, Enter places what a tool makes in the middle of the view; arrows move it, and Enter opens it', async () => {
  const { page, choose, comments, at, undo, settled } = await openPage();
  await choose('select');
  // This click puts the keyboard in the page before the keys are used.
  await page.mouse.click(...at([300, 100]));
  const view = await page.locator('.viewer').boundingBox();
  const [, top] = at([0, 0]);
  // The visible part ends at the view's edge or at the page's, whichever is higher. A missing box
  // gives NaN, which matches nothing, so the test fails instead of passing by chance.
  const bottom = Math.min((view?.y ?? NaN) + (view?.height ?? NaN), top + 800);
  for (const tool of ['rectangle', 'ellipse', 'line', 'arrow', 'polygon', 'cloud', 'polyline', 'stamp'] as const) {
    await choose(tool);
    await page.keyboard.press('Enter');
    await expect.poll(comments).toMatchObject([{ kind: tool }]);
    const [x1, y1, x2, y2] = geometryBounds((await comments())[0] as Annotation);
    // The middle is turned back into a distance from the top. If 700 points of the page are in
    // view, the comment's centre must lie 350 down, and 300 across the width of 600.
    expect(near([(x1 + x2) / 2, 800 - (y1 + y2) / 2])).toEqual([300, (bottom - top) / 2]);
    await undo();
  }

  await choose('note');
  await page.keyboard.press('Enter');
  // Enter has opened the new note for writing, so the letters go into it; Control+Enter closes it
  // and leaves it selected for the arrow keys below.
  await page.keyboard.type('Vu');
  await page.keyboard.press('Control+Enter');
  await settled();
  const [note] = await comments();
  expect(note?.contents).toBe('Vu');
  // With Shift an arrow moves by 10 points, without it by 1. Up adds to y, because PDF coordinates
  // grow upwards.
  await page.keyboard.press('Shift+ArrowRight');
  await page.keyboard.press('ArrowUp');
  const [x, y] = annotationBounds(note as Annotation);
  await expect
    .poll(async () => annotationBounds((await comments())[0] as Annotation).slice(0, 2))
    .toEqual([x + 10, y + 1]);
  await page.keyboard.press('Enter');
  // The caret goes behind "Vu" first, so that the new words are added at the end.
  await page.keyboard.press('End');
  await page.keyboard.type(' le 3');
  await page.keyboard.press('Control+Enter');
  await expect.poll(async () => (await comments())[0]?.contents).toBe('Vu le 3');
});

test('a mark follows the text, even when the drag is over before the text is there', async () => {
  // The two baselines are at 700 and 670, which is 100 and 130 below the top of the page.
  const { page, choose, comments } = await openPage({
    P1text: '<<>> stream BT /F 20 Tf 100 700 Td (Un premier) Tj 0 -30 Td (et second) Tj ET',
  });
  await choose('underline');
  // All three events are sent in one synchronous run, so nothing that loads can come between them.
  // Mouse calls from the test would leave time for the text to arrive.
  await page.evaluate(() => {
    const surface = document.querySelector('.creation-surface') as Element;
    const { left, top } = surface.getBoundingClientRect();
    const point = (type: string, x: number, y: number) =>
      surface.dispatchEvent(
        new PointerEvent(type, { bubbles: true, pointerId: 1, clientX: left + x, clientY: top + y }),
      );
    point('pointerdown', 130, 95);
    point('pointermove', 150, 125);
    point('pointerup', 150, 125);
  });
  // The drag goes from 705 in the first line to 675 in the second, so the mark has one quad for
  // each line: from "premier" to that line's end, then from the second line's start to "sec".
  await expect
    .poll(comments)
    .toMatchObject([{ contents: 'premier et sec', quads: [near([130, 696, 199, 717]), near([100, 666, 150, 687])] }]);
});

test('one stroke of the eraser is one step, whatever it takes away', async () => {
  const { choose, draw, comments, undo } = await openPage();
  await choose('ink');
  // Three separate strokes make three comments, at 100, 120 and 140 from the top.
  for (const y of [100, 120, 140]) await draw([100, y], [300, y]);
  const before = await comments();
  await choose('inkEraser');
  // Straight down through x = 200, this cuts each of the three lines into two strokes.
  await draw([200, 80], [200, 160]);
  // This one runs along the whole middle line and takes both its halves, so its comment goes too.
  // Two comments with two strokes each remain.
  await draw([95, 120], [305, 120]);
  expect((await comments()).map(comment => comment.kind === 'ink' && comment.strokes.length)).toEqual([2, 2]);
  // Two undo steps bring back all three lines, although the first eraser stroke changed three
  // comments at once.
  await undo();
  await undo();
  expect(await comments()).toEqual(before);
});

test('a shape of several corners waits while its page is out of view; a key takes a corner back, another ends it', async () => {
  const { page, at, choose, click, comments, scrollTo } = await openPage();
  await choose('polygon');
  await click([100, 100], [200, 100], [200, 200], [150, 300]);
  // Backspace takes back the corner at [150, 300] and keeps the other three.
  await page.keyboard.press('Backspace');
  // Scrolling far away and back takes the page out of view in the middle of the drawing; the
  // corners set so far must survive that.
  await scrollTo(5000);
  await scrollTo(0);
  await click([100, 200]);
  await page.keyboard.press('Enter');
  // Three corners from before the scrolling and one from after it form the square. The heights 100
  // and 200 from the top are stored as 700 and 600.
  expect(await comments()).toMatchObject([
    {
      points: [
        [100, 700],
        [200, 700],
        [200, 600],
        [100, 600],
      ].map(near),
    },
  ]);

  // Escape drops what is being drawn, and a double-click ends it without a corner of its own.
  await click([300, 100], [400, 100], [400, 200]);
  await page.keyboard.press('Escape');
  await choose('cloud');
  await click([300, 100], [400, 100]);
  await page.mouse.dblclick(...at([400, 200]));
  // The empty object stands for the polygon from before. Two entries in all show that the shape
  // dropped with Escape left nothing in the document.
  expect(await comments()).toMatchObject([{}, { kind: 'cloud', points: { length: 3 } }]);
});

/** Of every kind and look, in black, so that what other readers show of the file can be laid over the screen. */
const EVERYTHING: readonly Partial<Annotation>[] = [
  { kind: 'underline', quads: [[40, 750, 200, 770]] },
  { kind: 'underline', squiggly: true, quads: [[40, 720, 200, 740]] },
  { kind: 'strikeout', rotation: 90, quads: [[10, 600, 30, 770]] },
  { kind: 'highlight', quads: [[220, 750, 300, 770]] },
  { kind: 'caret', at: [320, 750], size: 30 },
  { kind: 'note', icon: 'Key', at: [350, 770] },
  { kind: 'rectangle', rect: [40, 640, 120, 700], width: 6, dash: 'dashdot' },
  { kind: 'rectangle', rect: [140, 640, 240, 700], width: 2, cloudy: 2 },
  { kind: 'ellipse', rect: [260, 640, 380, 700], width: 5 },
  { kind: 'arrow', from: [400, 640], to: [560, 690], width: 4, ends: ['circle', 'closedArrow'] },
  { kind: 'line', from: [400, 600], to: [560, 620], width: 3, ends: ['slash', 'diamond'] },
  {
    kind: 'ink',
    strokes: [
      [
        [40, 600],
        [80, 620],
        [120, 580],
      ],
      [[150, 600]],
    ],
    width: 8,
  },
  {
    kind: 'polygon',
    points: [
      [180, 560],
      [240, 620],
      [260, 560],
    ],
    width: 4,
    fill: [0, 0, 0],
  },
  {
    kind: 'polyline',
    points: [
      [280, 560],
      [340, 620],
      [360, 560],
    ],
    width: 4,
    dash: 'dash',
  },
  {
    kind: 'cloud',
    points: [
      [400, 500],
      [560, 500],
      [560, 580],
    ],
    width: 2,
  },
  {
    kind: 'callout',
    rect: [40, 440, 160, 500],
    rotation: 0,
    tip: [200, 400],
    knee: true,
    width: 3,
    fontSize: 20,
    contents: 'Voir',
  },
  {
    kind: 'callout',
    rect: [240, 440, 360, 500],
    rotation: 0,
    tip: [380, 400],
    frameStyle: 'cloudy',
    tipStyle: 'square',
    width: 1,
    fontSize: 20,
    contents: 'ici',
  },
  {
    kind: 'freetext',
    rect: [40, 300, 240, 380],
    rotation: 0,
    fontSize: 24,
    fixedWidth: true,
    text: { align: 'justify', underline: true, underlineStyle: 'thick' },
    border: { width: 3, color: [0, 0, 0] },
    contents: 'VAVA Tours et autres mots',
  },
  {
    kind: 'freetext',
    rect: [260, 280, 320, 380],
    rotation: 90,
    fontSize: 24,
    font: { family: 'times', bold: true },
    contents: 'Haut',
  },
  { kind: 'stamp', rect: [340, 300, 520, 360], rotation: 0, label: 'CONFIDENTIEL', sublabel: 'Anne' },
];

test('other readers show the comments of the saved file where the screen has them', async () => {
  // The page's own content is empty, so the comments make up all the ink. At zoom 1 a point is one
  // CSS pixel, and this density makes 150 device pixels of 72 points: a page 600 wide becomes 1250
  // pixels.
  const viewer = await open(numberedPages(1, { P1text: '<<>> stream q Q' }), {
    height: 900,
    deviceScaleFactor: 150 / 72,
  });
  await viewer.zoomTo(1);
  const date = '2026-01-02T03:04:05.000Z';
  const common = { author: '', created: date, modified: date, contents: '', color: [0, 0, 0], opacity: 1 };
  // A comment's own entries come last and win over the common ones, so a callout keeps its words
  // while a plain line gets empty contents.
  const comments = EVERYTHING.map((comment, at) => ({ ...common, id: `c${at}`, ...comment }) as Annotation);
  await viewer.page.evaluate(
    annotations => window.probe.app.doc.update(pages => pages.map(page => ({ ...page, annotations }))),
    comments,
  );
  await viewer.settled();

  const saved = await viewer.page.evaluate(async () => Array.from((await window.probe.app.doc.build()).bytes));
  // The readers' picture and the screen are compared in both directions, since ink may be lacking
  // in either; the larger of the two results counts.
  const file = pdfReaders(Uint8Array.from(saved)).picture(1);
  const screen = await pictureOf(viewer);
  // Letters have other edges in each reader's font. The smallest comment here covers twice as many pixels.
  expect(Math.max(strayInk(file, screen), strayInk(screen, file))).toBeLessThan(400);
});

/** As `pdfReaders` give that of the file. */
async function pictureOf({ page, box }: Awaited<ReturnType<typeof open>>): Promise<Picture> {
  // The clip follows the page's box, so that both pictures begin at the same corner.
  const png = await page.screenshot({ clip: await box(1) });
  const [width, greys] = await page.evaluate(async png => {
    const image = await createImageBitmap(new Blob([png]));
    const canvas = new OffscreenCanvas(image.width, image.height);
    const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
    context.drawImage(image, 0, 0);
    const { data } = context.getImageData(0, 0, image.width, image.height);
    // Image data holds four values for a pixel, so pixel 3 starts at index 12. Everything here is
    // black on white, where red equals green and blue, and one channel is enough as the grey.
    const greys = Array.from({ length: data.length / 4 }, (_, pixel) => data[4 * pixel] as number);
    return [image.width, greys] as const;
  }, new Uint8Array(png));
  return { width, greys: Buffer.from(greys) };
}
