/*
 * Checks how comments are selected, moved, resized, copied, opened and deleted with mouse, finger,
 * pen and keys. A test puts comments into the document of the viewer, acts at points of the first
 * page, and reads back both the model and the selection. Comments are given in PDF points, counted
 * from the bottom of the page, while the pointer counts from the top: on a page 800 high, a
 * rectangle from 600 to 700 is seen between 100 and 200. Unless a test sets a zoom, one pixel is
 * taken for one point.
 */
import { expect, test } from 'vitest';
import type { Annotation, CommentOf } from '../../src/core/comments/annotation';
import { normalizeRect } from '../../src/core/geometry/geometry';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';
import { onFirstPage, type Point } from '../viewerPage/firstPage';

const common = {
  author: 'Anne',
  created: '2026-01-01T00:00:00Z',
  modified: '2026-01-01T00:00:00Z',
  contents: 'Vu',
  color: [0.8, 0, 0],
  opacity: 1,
} as const;
/**
 * Only a border, 2 wide: several tests rely on its edge answering to the pointer while its inside
 * does not.
 */
const box = (id: string, rect: CommentOf<'rectangle'>['rect']): Annotation => ({
  ...common,
  id,
  kind: 'rectangle',
  rect,
  width: 2,
});

interface Options {
  entries?: Record<string, string>;
  scale?: number;
  query?: string;
}

/** The first page has these comments. */
async function openPage(comments: readonly Annotation[], { entries, scale, query = '' }: Options = {}) {
  const viewer = await onFirstPage(await open(numberedPages(3, entries), { query }), scale);
  const { page, settled } = viewer;
  // The comments are added behind those the page already has, and the other pages are passed on
  // unchanged.
  if (comments.length)
    await page.evaluate(
      added =>
        window.probe.app.doc.update(([first, ...pages]) =>
          first ? [{ ...first, annotations: [...first.annotations, ...added] }, ...pages] : [],
        ),
      comments,
    );
  await settled();
  return {
    ...viewer,
    // Gives null when nothing is selected, so that it can be compared directly.
    selected: () =>
      page.evaluate(() => window.probe.app.get(window.probe.slices.selection).comment?.annotationId ?? null),
    selectedText: () => page.evaluate(() => getSelection()?.toString() ?? ''),
    /** With a key held. */
    async holding(key: string, act: () => Promise<unknown>) {
      await page.keyboard.down(key);
      await act();
      await page.keyboard.up(key);
    },
  };
}

// The last function leads from a point as seen, counted from the top left, to the point in the
// file. On the page turned by 90°, for example, what is seen at (40, 60) lies at (60, 40).
test.each<[string, string, number, (seen: Point) => Point]>([
  ['upright, at 100 %', '', 1, ([x, y]) => [x, 800 - y]],
  ['on its side, at 50 %', '/Rotate 90', 0.5, ([x, y]) => [y, x]],
  ['upside down, at 400 %', '/Rotate 180', 4, ([x, y]) => [600 - x, y]],
])('%s: a comment is moved, resized and copied as the pointer goes, each in one step', async (_, P1, scale, place) => {
  /** From its corners as seen, in points. */
  const seen = (...[x1, y1, x2, y2]: readonly [number, number, number, number]) =>
    normalizeRect(...place([x1, y1]), ...place([x2, y2]));
  // Allows half a point on each side, for the rounding of pixels.
  const near = (...corners: Parameters<typeof seen>) => ({
    rect: seen(...corners).map(side => expect.closeTo(side, 0)),
  });
  // The pointer goes 80 by 40 pixels at any zoom. That is 160 by 80 points at 50 %, and 20 by 10
  // at 400 %.
  const [dx, dy] = [80 / scale, 40 / scale];
  // The origin is there to tell the comment from its copy, which must not have one.
  const before = { ...box('a', seen(40, 60, 90, 100)), replies: [], review: null, origin: 7 };
  const { draw, comments, undo, selected, holding } = await openPage([before], { entries: { P1 }, scale });
  const drag = (x: number, y: number) => draw([x * scale, y * scale], [x * scale + 80, y * scale + 40]);

  // Takes hold of the left edge between the corners, which moves the whole. At 100 % it goes from
  // 40–90 across to 120–170.
  await drag(40, 80);
  expect([await comments(), await selected()]).toMatchObject([[near(40 + dx, 60 + dy, 90 + dx, 100 + dy)], 'a']);
  // Takes the lower right corner, so only the far sides follow: at 100 % the rectangle now reaches
  // from 120 to 250.
  await drag(90 + dx, 100 + dy);
  expect(await comments()).toMatchObject([near(40 + dx, 60 + dy, 90 + 2 * dx, 100 + 2 * dy)]);
  // The left edge again, with Control held: the model stays, and its copy lands one step further
  // and becomes the selected one.
  await holding('Control', () => drag(40 + dx, 80 + dy));
  const [model, copy] = await comments();
  expect([model, copy]).toMatchObject([
    near(40 + dx, 60 + dy, 90 + 2 * dx, 100 + 2 * dy),
    near(40 + 2 * dx, 60 + 2 * dy, 90 + 3 * dx, 100 + 3 * dy),
  ]);
  expect([copy && 'origin' in copy, await selected()]).toEqual([false, copy?.id]);

  // Three drags, three steps back. A drag that left more than one step would not end at the
  // beginning.
  for (let step = 0; step < 3; step++) await undo();
  expect(await comments()).toEqual([before]);
});

test('once it was scrolled away, no key changes a selected comment: arrows scroll on, and Delete shows it first', async () => {
  const { page, click, comments, scrollTo, settled } = await openPage([box('a', [100, 600, 200, 700])]);
  const press = (key: string) => page.keyboard.press(key).then(settled);
  await click([100, 150]);
  // At 400 the comment, which ends at 200, is above the view; 1700 lies beyond the whole first
  // page.
  for (const top of [400, 1700]) {
    await scrollTo(top);
    await press('ArrowDown');
    expect(await comments()).toMatchObject([{ rect: [100, 600, 200, 700] }]);
    // The first Delete only brings the comment back into view, and the poll below waits for that
    // scrolling to end. Once it is seen, the next Delete removes it.
    await press('Delete');
    expect(await comments()).toHaveLength(1);
    await expect.poll(() => page.locator('.viewer').evaluate(view => view.scrollTop)).toBeLessThan(200);
  }
  await press('Delete');
  expect(await comments()).toEqual([]);
});

test('a frame around a text leaves the text and the note in it to the pointer; marked text is selected by a drag', async () => {
  const { draw, click, selected, selectedText, page, at } = await openPage(
    [
      { ...common, id: 'mark', kind: 'highlight', quads: [[100, 695, 300, 720]] },
      { ...common, id: 'note', kind: 'note', at: [400, 700] },
      box('frame', [50, 500, 580, 780]),
    ],
    { entries: { P1text: '<<>> stream BT /F 20 Tf 100 700 Td (Un premier) Tj 0 -50 Td (et second) Tj ET' } },
  );
  // The text can only be selected once its layer lies over the page.
  await expect.poll(() => page.locator('.textLayer span').count()).toBeGreaterThan(1);
  await draw([100, 143], [190, 143]);
  expect([await selectedText(), await selected()]).toEqual(['et second', null]);
  // This line is highlighted too, and the drag must still select its words and not the highlight.
  await draw([100, 93], [250, 93]);
  expect([await selectedText(), await selected()]).toEqual(['Un premier', null]);

  const seen = [];
  // On the marked text, on the note, on the left edge of the frame, and inside the frame where
  // nothing else lies.
  for (const point of [
    [120, 93],
    [410, 110],
    [50, 200],
    [300, 250],
  ] as const) {
    await click(point);
    seen.push(await selected());
  }
  expect(seen).toEqual(['mark', 'note', 'frame', null]);
  // The tooltip comes from the edge of the frame as well; \s also accepts the no-break space that
  // French puts before a colon.
  await page.mouse.move(...at([50, 220]));
  expect(await page.locator('.viewer .page-canvas').first().getAttribute('title')).toMatch(/^Anne\s: Vu$/);
});

test('who takes back a mark for redaction on a comment keeps the comment', async () => {
  const { page, click, comments } = await openPage([
    { ...common, id: 'text', kind: 'freetext', rect: [100, 600, 300, 620], rotation: 0, fontSize: 12 },
  ]);
  await page.evaluate(() =>
    window.probe.app.doc.update(([first, ...pages]) =>
      first ? [{ ...first, redactions: [[100, 600, 300, 620]] }, ...pages] : [],
    ),
  );
  const marks = page.locator('.viewer .redaction-zone');
  await expect.poll(() => marks.count()).toBe(1);
  // Mark and comment cover the same place. The first Delete takes only the mark and leaves one
  // comment; the second, at the same point, takes the comment.
  for (const left of [1, 0]) {
    await click([150, 190]);
    await page.keyboard.press('Delete');
    await expect.poll(() => marks.count()).toBe(0);
    await expect.poll(async () => (await comments()).length).toBe(left);
  }
});

test('a double-click opens what a comment says, also where its first click has brought up a handle', async () => {
  const { page, at, click } = await openPage([
    { ...common, id: 'note', kind: 'note', at: [400, 700] },
    { ...common, id: 'text', kind: 'freetext', rect: [400, 600, 500, 620], rotation: 0, fontSize: 12 },
    box('frame', [100, 600, 300, 700]),
  ]);
  const fields = [];
  // The last point is the middle of the upper edge, where a selected rectangle can have a handle.
  // The second click then meets the handle and not the edge.
  for (const point of [
    [420, 110],
    [410, 190],
    [200, 100],
  ] as const) {
    await page.mouse.dblclick(...at(point));
    const field = page.locator('.note-field textarea, .typing-frame');
    await field.waitFor();
    fields.push(await field.evaluate(element => element.tagName));
    // A click on an empty place closes the field, so that the next round does not find the old
    // one.
    await click([300, 400]);
  }
  expect(fields).toEqual(['TEXTAREA', 'DIV', 'TEXTAREA']);
});

test('a finger scrolls over a comment and selects it by a tap; a pen drags it', async () => {
  const { page, at, selected, settled, comments, click } = await openPage([box('a', [100, 600, 200, 700])]);
  const session = await page.context().newCDPSession(page);
  const [x, y] = at([100, 130]);
  // Without arguments it is a tap. Touch is emulated only for the length of the gesture, so that
  // later clicks come from a mouse again.
  const finger = async (...ways: number[]) => {
    await session.send('Emulation.setTouchEmulationEnabled', { enabled: true });
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
    for (const way of ways)
      await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y: y - way }] });
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await session.send('Emulation.setTouchEmulationEnabled', { enabled: false });
  };
  const [before] = await comments();
  // A tap on a page that still rolls on would only stop it.
  await page.locator('.viewer').evaluate(view => {
    // Set up before the finger moves, or the end of the scrolling could be missed. The promise is
    // left on the window, and reading it later waits for it.
    const place = new Promise(stop => view.addEventListener('scrollend', () => stop(view.scrollTop), { once: true }));
    Object.assign(window, { place });
  });
  await finger(30, 60, 90);
  // The finger goes up by 90 pixels; the browser may keep some of them before it begins to scroll.
  expect(await page.evaluate(() => Reflect.get(window, 'place'))).toBeGreaterThan(50);
  await page.locator('.viewer').evaluate(view => view.scrollTo(0, 0));
  await settled();
  expect([await comments(), await selected()]).toEqual([[before], null]);
  await finger();
  await expect.poll(selected).toBe('a');

  // Takes away the selection, so that the pen has to take hold of a comment that is not selected.
  await click([400, 400]);
  const pen = (type: 'mouseMoved' | 'mousePressed' | 'mouseReleased', way: number, buttons = 1) =>
    session.send('Input.dispatchMouseEvent', {
      type,
      x: x + way,
      y,
      button: type === 'mouseMoved' ? 'none' : 'left',
      buttons,
      pointerType: 'pen',
    });
  await pen('mouseMoved', 0, 0);
  await pen('mousePressed', 0);
  // The same kind of movement that scrolled under the finger now drags: 50 pixels to the right
  // bring the left side from 100 to 150.
  for (const way of [20, 40, 50]) await pen('mouseMoved', way);
  await pen('mouseReleased', 50, 0);
  await settled();
  expect(await comments()).toMatchObject([{ rect: [150, 600, 250, 700] }]);
});

test('a comment of the file is seen in one place while it is dragged, as its own program has drawn it', async () => {
  // The red is drawn by the file itself, so counting red pixels tells where its own picture of the
  // stamp is shown.
  const red = '<</Subtype/Form/BBox[0 0 40 40]>> stream 1 0 0 rg 0 0 40 40 re f';
  const { page, at, colors, comments } = await openPage([], {
    entries: { P1: '/Annots[@stamp]', stamp: '<</Subtype/Stamp/Name/Draft/Rect[100 600 140 640]/AP<</N @red>>>>', red },
  });
  await expect.poll(comments, { timeout: 8000 }).toHaveLength(1);
  const reds = async (left: number, top: number) => (await colors(...at([left, top]), 40, 40))['255,0,0'] ?? 0;
  // The stamp is 40 by 40 points and fills its rectangle: 1600 pixels at one pixel to the point.
  expect(await reds(100, 160)).toBe(1600);
  await page.mouse.move(...at([120, 180]));
  await page.mouse.down();
  await page.mouse.move(...at([220, 280]), { steps: 3 });
  // Both places are read together: red at the old one would mean that the stamp is seen twice.
  await expect.poll(async () => [await reds(100, 160), await reds(200, 260)]).toEqual([0, 1600]);
  // Escape comes while the button is still down. Letting go afterwards must not move the comment.
  await page.keyboard.press('Escape');
  await page.mouse.up();
  // Its handles are on it.
  await expect.poll(() => reds(100, 160)).toBeGreaterThan(1000);
  expect(await comments()).toMatchObject([{ rect: [100, 600, 140, 640] }]);
});

test('what is not shown, protected or of another window stays as it is', async () => {
  const { page, draw, comments, selected, inPage, status } = await openPage(
    [box('a', [100, 600, 200, 700]), { ...box('b', [300, 600, 400, 700]), locked: true }],
    { query: '?frame' },
  );
  const before = await comments();
  const tryAll = async () => {
    const answers = [];
    // The first is hidden by the filter or free, depending on the state set before; the second is
    // locked.
    for (const left of [100, 300]) {
      await draw([left, 150], [left + 50, 200]);
      answers.push(await selected(), await status());
    }
    // Acts on the comment tried last, the locked one, and its message becomes the fifth answer.
    await page.keyboard.press('Delete');
    return [...answers, await status()];
  };
  // Leaves only the locked comment in view, so a drag on the edge of the hidden one must select
  // nothing.
  await inPage(() => window.probe.app.set(window.probe.slices.commentsUi, { shownOnly: new Set(['b']) }));
  const isProtected = expect.stringContaining('Commentaire protégé');
  expect(await tryAll()).toEqual([null, expect.anything(), 'b', isProtected, isProtected]);
  await inPage(() => window.probe.app.set(window.probe.slices.commentsUi, { shownOnly: null }));
  // In a window that follows another, comments can still be selected. Its refusal is also what is
  // told for the locked comment.
  await inPage(() => window.probe.app.set(window.probe.slices.documentState, { following: true }));
  const refused = expect.stringContaining('Cette fenêtre suit le document');
  expect(await tryAll()).toEqual(['a', refused, 'b', refused, refused]);
  expect(await comments()).toEqual(before);
});

test('the windows of notes stay where they were put on the page, at every zoom and when it was out of view', async () => {
  const { page, draw, command, zoomTo, scrollTo } = await openPage([
    { ...common, id: 'n', kind: 'note', at: [100, 700], replies: [{ ...common, id: 'r' }] },
  ]);
  // Measured from the corner of the page, so that scrolling does not change the result.
  const placeOnPage = async () => {
    const [page1, header] = await Promise.all([
      page.locator('.viewer-page').first().boundingBox(),
      page.locator('.note-window').boundingBox(),
    ]);
    return [(header?.x ?? 0) - (page1?.x ?? 0), (header?.y ?? 0) - (page1?.y ?? 0)].map(Math.round);
  };
  await command('notePopups');
  // Beside its card.
  expect(await placeOnPage()).toEqual([238, 100]);
  // Takes the window by its header and moves it by 40 each way, from (238, 100) to (278, 140).
  await draw([300, 108], [340, 148]);
  expect(await placeOnPage()).toEqual([278, 140]);
  await page.locator('.note-window button').click();
  await zoomTo(2);
  await scrollTo(5000);
  expect(await page.locator('.note-window').count()).toBe(0);
  await scrollTo(0);
  // Downwards the place doubles with the zoom, from 140 to 280. Across, both results fit 140
  // points and a fixed 138 pixels: 140 + 138 = 278, and 280 + 138 = 418. The text that the button
  // has folded away stays hidden when the window returns.
  expect([await placeOnPage(), await page.locator('.note-text').count()]).toEqual([[418, 280], 0]);
});
