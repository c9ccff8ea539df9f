/*
 * Drives the viewer in a browser with mouse, wheel and keys, and measures where pages land, which
 * text is selected and what the state holds. Journeys about positions first set a scale and a
 * scroll offset, since the expected numbers follow from them; they then act and read page boxes in
 * window pixels or the state through `window.probe`. The pages of `numberedPages` are 600 by 800
 * points unless given another box, and one point is one pixel at scale 1. Positions are counted
 * from the window's corner, so the constants for the view's origin enter nearly all of these sums.
 */
import { describe, expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { protectedByQpdf } from '../pdfReaders';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

/** Where the view begins in the window, and where a page lies that is at its top. */
const [VIEW_LEFT, VIEW_TOP] = [180, 32];
/**
 * A gap of 16 pixels lies between the view's edge and a page at its top.
 */
const PAGE_TOP = VIEW_TOP + 16;
/**
 * Scroll offsets and layout are rounded to pixels, so a position may be off by up to 1.5.
 */
const near = (value: number) => expect.toSatisfy((found: number) => Math.abs(found - value) <= 1.5, `about ${value}`);

test('a picture that has left the view costs no second copy of it, and is there at once when the page comes back', async () => {
  const { page, sheet, scrollTo } = await open(numberedPages(30));
  const shown = await sheet(1).locator('.page-picture canvas').elementHandle();
  await scrollTo(15_000);
  // Only with its canvas does the browser's copy go.
  await expect.poll(() => shown?.evaluate(canvas => (canvas as HTMLCanvasElement).width)).toBe(0);
  // The whole wait runs inside the page, without a trip to the test between frames. It therefore
  // sees the canvas in the first frame that has one, and a picture still to be drawn would be
  // caught in another state.
  const back = await page.evaluate(async () => {
    const first = () => document.querySelector('.viewer-page[data-index="0"] .page-canvas');
    document.querySelector('.viewer')?.scrollTo({ top: 0 });
    while (!first()) await new Promise(requestAnimationFrame);
    return [first()?.getAttribute('data-state'), first()?.querySelector('canvas')?.width];
  });
  expect(back).toEqual(['drawn', expect.toSatisfy(width => width > 0)]);
});

describe('zoom', () => {
  test('Ctrl and the wheel: 116 % a notch around the pointer, notches add up, and nothing beyond 400 %', async () => {
    const { page, zoomTo, scrollTo, scale, box, settled } = await open(
      numberedPages(5, { P2: '/MediaBox[0 0 1500 800]/Rotate 180' }),
    );
    await zoomTo(1);
    await scrollTo(900, 200);
    // Gives the point of page 2 under the pointer in points, free of the scale. A zoom around the
    // pointer must leave it unchanged.
    const underPointer = async () => {
      const [{ x, y }, now] = [await box(2), await scale()];
      return [(700 - x) / now, (300 - y) / now];
    };
    const before = await underPointer();
    await page.mouse.move(700, 300);
    await page.keyboard.down('Control');
    // So far does a notch scroll on Linux.
    await page.mouse.wheel(0, -120);
    // One notch multiplies the scale by 1.162, whether it reports 120 or 100 units: after this one
    // and the three below, 1.162 to the fourth power is about 1.822.
    await expect.poll(scale).toBeCloseTo(1.162, 3);
    expect(await underPointer()).toEqual(before.map(near));

    // The three events come in one go, before the browser can draw a frame. Each has to build on
    // the scale that the one before it asked for, or two of them would be lost.
    await page.locator('.viewer').evaluate(view => {
      const notch = { ctrlKey: true, deltaY: -100, clientX: 700, clientY: 300, cancelable: true };
      for (const _ of [1, 2, 3]) view.dispatchEvent(new WheelEvent('wheel', notch));
    });
    expect([await scale(), await underPointer()]).toEqual([expect.closeTo(1.822, 2), before.map(near)]);

    await zoomTo(4);
    const atMost = await box(2);
    await page.mouse.wheel(0, -100);
    await settled();
    // At the limit a further notch must not shift the page either. The pixel ratio shows that the
    // browser has not zoomed the window itself, since Control is still held down.
    expect([await scale(), await box(2), await page.evaluate(() => devicePixelRatio)]).toEqual([4, atMost, 1]);
  });

  test('the reading line stays through a zoom, another layout and a new order of pages; a fit shows the page whole', async () => {
    const { zoomTo, scrollTo, command, box, scale, current, inPage } = await open(numberedPages(30));
    await zoomTo(1);
    await scrollTo(8300);
    // The reading line lies a third of the way down the view, which is 740 pixels high. The result
    // is its distance from the top of a page in points, so it can be compared across scales.
    const atLine = async (number: number) => (VIEW_TOP + 740 / 3 - (await box(number)).y) / (await scale());
    const before = await atLine(11);
    for (const id of ['zoomOut', 'twoPages', 'twoPages', 'zoom100'] as const) {
      await command(id);
      expect([id, await atLine(11), await current()]).toEqual([id, near(before), 11]);
    }
    // Three pages are taken from the front, so the page that was number 11 is now number 8, and
    // the line must still lie at the same place on it.
    await inPage(() => window.probe.app.doc.update(pages => pages.slice(3)));
    expect([await atLine(8), await current()]).toEqual([near(before), 8]);
    await command('zoomPage');
    // The page gets the height of the view less a gap of 16 pixels at both ends: 740 - 32 = 708.
    expect(await box(8)).toMatchObject({ y: near(PAGE_TOP), height: near(708) });
    // Who sees its top goes on reading there.
    await command('zoomWidth');
    expect([(await box(8)).y, await current()]).toEqual([near(PAGE_TOP), 8]);
  });

  test('the dialog takes a typed zoom, and refuses one out of bounds', async () => {
    const { page, scale } = await open(numberedPages(1));
    await page.keyboard.press('Control+m');
    // The line break acts as Enter. As 401 is above the limit, the dialog stays open with its
    // message and can be filled again.
    await page.keyboard.type('401\n');
    await page.getByText('Entre 10 et 400 %.').waitFor();
    await page.getByRole('dialog').getByLabel('Pourcentage').fill('12,5');
    await page.keyboard.press('Enter');
    // The decimal comma is understood: 12,5 % becomes a scale of 0.125, and the dialog closes.
    expect([await scale(), await page.getByRole('dialog').count()]).toEqual([0.125, 0]);
  });
});

describe('the first picture', () => {
  test('the view stands before its document comes, as large as it stays, and is the one that shows it', async () => {
    const { page, inPage, box, settled } = await open(numberedPages(3));
    const shown = [await page.locator('.viewer').boundingBox(), await box(1)];
    await inPage(() => window.probe.app.doc.close());
    const view = page.locator('.viewer');
    // The hidden view keeps its place and size, so nothing has to be laid out anew when a document
    // arrives.
    expect([await view.isVisible(), await view.boundingBox()]).toEqual([false, shown[0]]);

    // The mark is set on the element itself. If the view were replaced when the document opens,
    // the new element would lack it.
    await view.evaluate(element => element.setAttribute('data-made', 'before'));
    await page.evaluate(bytes => window.probe.open(bytes), new Uint8Array(numberedPages(3)));
    await settled();
    expect([await view.getAttribute('data-made'), await view.isVisible(), await box(1)]).toEqual([
      'before',
      true,
      shown[1],
    ]);
  });

  test('a document that asks for the width of its page is shown from its top', async () => {
    const { page, inPage, settled, scale } = await open(numberedPages(1));
    const before = await scale();
    await inPage(() => window.probe.app.doc.close());
    // The destination names no height, as its top is null. The scale must grow to the width while
    // the view stays at its very beginning.
    const wide = numberedPages(2, { catalog: '/OpenAction[@P1/FitH null]' });
    await page.evaluate(bytes => window.probe.open(bytes), new Uint8Array(wide));
    await settled();
    expect(await scale()).toBeGreaterThan(before);
    expect(await page.locator('.viewer').evaluate(view => view.scrollTop)).toBe(0);
  });

  test('no page waits for the frames of the window to be drawn', async () => {
    const { page } = await open(numberedPages(1));
    const widths = await page.evaluate(async () => {
      const picture = () => document.querySelector<HTMLCanvasElement>('.viewer .page-picture > canvas')?.width;
      const before = picture();
      // From here on no callback for a frame is ever run. Drawing that waited for one would leave
      // the old canvas width, and the loop below, which uses a timer for that reason, would not
      // end.
      window.requestAnimationFrame = () => 0;
      window.probe.zoomTo(2);
      while (picture() === before) await new Promise(resolve => setTimeout(resolve, 10));
      return picture();
    });
    // The page is 600 points wide, which makes 1200 pixels at scale 2.
    expect(widths).toBe(1200);
  });
});

describe('moving', () => {
  test('page by page, the wheel goes on from the bottom of one page to the top of the next, once', async () => {
    const { page, command, zoomTo, scrollTo, box, current } = await open(numberedPages(3));
    await command('layoutSingle');
    await zoomTo(2);
    // The browser cuts the offset down to the greatest possible one, so the view stands at the
    // bottom of page 1.
    await scrollTo(5000);
    await page.locator('.viewer').evaluate(view => {
      // Both events arrive in one go. The first turns to page 2; the second must not go on to page
      // 3 or scroll page 2 away from its top.
      for (const _ of [1, 2]) view.dispatchEvent(new WheelEvent('wheel', { deltaY: 100 }));
    });
    expect([await current(), (await box(2)).y, await page.locator('.viewer-page').count()]).toEqual([2, PAGE_TOP, 1]);
  });

  test('small pages are gone through one by one, also where the view cannot scroll', async () => {
    const { command, zoomTo, current } = await open(numberedPages(12));
    // At this scale a page is 60 by 80 pixels, so several are in view together and the scroll
    // offset alone cannot tell which one is current.
    await zoomTo(0.1);
    const visited = [];
    for (const id of ['firstPage', 'nextPage', 'nextPage', 'previousPage', 'lastPage', 'previousPage'] as const) {
      await command(id);
      visited.push(await current());
    }
    expect(visited).toEqual([1, 2, 3, 2, 12, 11]);
  });

  test.each(['layoutContinuous', 'layoutSingle'] as const)(
    '%s: to a point of a turned page, back and forward',
    async layout => {
      const { command, zoomTo, scrollTo, inPage, box, current, status } = await open(
        numberedPages(9, { P5: '/Rotate 90' }),
      );
      await command(layout);
      await zoomTo(3);
      await scrollTo(500);
      await inPage(() => window.probe.viewer()?.showTarget('s1', { pageIndex: 4, point: [100, 700] }));
      // On a page turned by 90 degrees, the x of a point becomes its distance from the top: 100
      // points at scale 3 are 300 pixels. The point comes to rest 8 pixels below the top of the
      // view.
      const atTarget = [5, near(VIEW_TOP + 8 - 300)];
      expect([await current(), (await box(5)).y]).toEqual(atTarget);
      await command('viewBack');
      expect([await current(), (await box(1)).y]).toEqual([1, near(PAGE_TOP - 500)]);
      await command('viewForward');
      expect([await current(), (await box(5)).y]).toEqual(atTarget);
      await command('viewForward');
      // The history has no entry after the target, so going forward once more leaves a message in
      // the status.
      expect(await status()).toContain('Pas de vue suivante.');

      await inPage(() => window.probe.viewer()?.scrollToRect(7, [300, 300, 310, 400]));
      // Page index 7 is page 8. The rectangle's upper edge, 400 points or 1200 pixels below the
      // top of the page, comes to a third of the view's height of 725, and 300 points from the
      // left, or 900 pixels, lie in the middle of its width of 1005.
      expect(await box(8)).toMatchObject({ x: near(VIEW_LEFT + 1005 / 2 - 900), y: near(VIEW_TOP + 725 / 3 - 1200) });
      await inPage(() => {
        const { app, slices, followTarget } = window.probe;
        const pageId = app.get(slices.documentState).pages[1]?.id ?? '';
        followTarget(app, { kind: 'page', pageId, zoom: 'fit', top: 10 }, {}, {} as never);
      });
      // With the zoom "fit" the whole page is shown, so its top is at the usual place whatever
      // `top` says.
      expect([await current(), (await box(2)).y]).toEqual([2, near(PAGE_TOP)]);
    },
  );

  test('the hand drags, the zoom tool frames and clicks, and neither selects a page', async () => {
    const { page, zoomTo, inPage, drag, box, scale, status, settled } = await open(numberedPages(3));
    await zoomTo(1);
    await inPage(() => window.probe.chooseTool('hand'));
    const { y } = await box(1);
    await drag(700, 600, 700, 400);
    // The page follows the hand pixel by pixel: 200 up in the window are 200 up for the page.
    expect((await box(1)).y).toBe(y - 200);

    await inPage(() => window.probe.chooseTool('zoom'));
    const page1 = await box(1);
    // The frame is 324 by 100 points, so its width decides the scale: 324 times 3 is 972 pixels.
    // Its upper left corner, 300 and 900 pixels into the enlarged page, then lies 16 pixels inside
    // the corner of the view.
    await drag(page1.x + 100, page1.y + 300, page1.x + 424, page1.y + 400);
    expect([await scale(), await box(1)]).toMatchObject([
      near(3),
      { x: near(VIEW_LEFT + 16 - 300), y: near(PAGE_TOP - 900) },
    ]);
    // With Control the tool goes the other way, from 3 to 2.4. The same click must not select the
    // page, which the status would tell.
    await page.locator('.viewer').click({ modifiers: ['Control'] });
    await settled();
    expect([await scale(), await status()]).toEqual([expect.closeTo(2.4), expect.not.stringContaining('sélection')]);

    await inPage(() => window.probe.chooseTool('zoomDrag'));
    await drag(700, 300, 700, 400);
    // Dragging down makes the page smaller: 100 pixels multiply the scale by 0.549.
    expect(await scale()).toBeCloseTo(2.4 * 0.549);
  });
});

describe('thumbnails', () => {
  test('they select, lead to their page, and are reordered by a drag that undo takes back', async () => {
    const { page, current, status, settled } = await open(numberedPages(4));
    const thumb = (number: number) => page.getByRole('option').nth(number - 1);
    // Joins the source numbers of the pages in their present order, so "2314" means that pages 2
    // and 3 were moved before page 1.
    const order = () =>
      page.evaluate(() =>
        window.probe.app
          .get(window.probe.slices.documentState)
          .pages.map(page => page.pageIndex + 1)
          .join(''),
      );
    await thumb(2).click();
    await thumb(3).click({ modifiers: ['Shift'] });
    // Shift extends the selection to page 3, but the view stays with page 2, where it began.
    expect([await current(), await status()]).toEqual([2, expect.stringContaining('2 page(s) sélectionnée(s)')]);
    await thumb(2).dragTo(thumb(1), { targetPosition: { x: 70, y: 20 } });
    expect([await order(), await current()]).toEqual(['2314', 1]);
    await page.keyboard.press('Control+z');
    await page.keyboard.press('ArrowDown');
    await settled();
    // Undo brings the moved page back to the second place, and the arrow key goes on from there to
    // the third. Starting from the first place, it would have ended at the second.
    expect([await order(), await current(), await thumb(3).getAttribute('aria-selected')]).toEqual(['1234', 3, 'true']);
  });

  test('their frame moves the view, and its handles zoom it', async () => {
    const { page, zoomTo, scrollTo, drag, box, scale } = await open(numberedPages(2));
    await zoomTo(3);
    // An offset of 16 both ways skips the gap, so the page's corner coincides with the corner of
    // the view.
    await scrollTo(16, 16);
    const frame = () => page.locator('.view-frame').boundingBox() as Promise<DOMRect>;
    const { x, y, width } = await frame();
    await drag(x + 30, y + 20, x + 43, y + 46);
    // The thumbnail is 130 pixels wide for 600 points. A drag of 13 and 26 pixels is therefore 60
    // and 120 points, or 180 and 360 pixels at scale 3.
    expect(await box(1)).toMatchObject({ x: near(VIEW_LEFT - 180), y: near(VIEW_TOP - 360) });
    const moved = await frame();
    await drag(moved.x + width, moved.y + moved.height / 2, moved.x + 1.5 * width, moved.y);
    // The handle on the right makes the frame one and a half times as wide, so the scale drops
    // from 3 to 2, although the pointer also moves up. The frame's top stays where it is: 120
    // points are now 240 pixels.
    expect([await scale(), (await box(1)).y]).toEqual([expect.closeTo(2, 1), expect.closeTo(VIEW_TOP - 240, -1)]);
  });

  test('a picture without text is called an image', async () => {
    // The page's whole content is an inline image of a single grey pixel, drawn 9 points wide.
    const picture = '<<>> stream 9 0 0 9 0 0 cm BI /W 1/H 1/BPC 8/CS/G ID x EI';
    const { page } = await open(handmade('A B', { Btext: picture }));
    await expect.poll(() => page.getByRole('option').allInnerTexts()).toEqual(['1', 'Image\n2']);
  });
});

describe('text', () => {
  // This function and the next are handed to `page.evaluate` and run inside the page, so they can
  // use nothing from this module but what `window` offers there.
  const lastMark = () => window.probe.textCalls.at(-1)?.[1];
  const lastComment = () => window.probe.app.get(window.probe.slices.documentState).pages[0]?.annotations.at(-1);

  const LINES = '<<>> stream BT /F 20 Tf 100 600 Td (Un premier) Tj 0 -40 Td (et second) Tj ET';
  const copied = async (page: Awaited<ReturnType<typeof open>>['page']) => {
    // The clipboard gets a known word first. If the copy is refused, that word comes back instead
    // of something left by an earlier step.
    await page.evaluate(() => navigator.clipboard.writeText('avant'));
    await page.keyboard.press('Control+c');
    return page.evaluate(() => navigator.clipboard.readText());
  };

  test('it is selected by a drag that ends in the margin, outlasts a zoom, and is copied', async () => {
    const { page, drag, zoomTo, status } = await open(numberedPages(1, { P1text: LINES }));
    const first = (await page.getByText('Un premier').boundingBox()) as DOMRect;
    // A plain click at this spot selects the page. The drag that ends at the same spot has to
    // select text instead and clear the page selection.
    await page.mouse.click(first.x + 300, first.y + 45);
    expect(await status()).toBe('1 page(s) sélectionnée(s)');
    await drag(first.x + 1, first.y + 8, first.x + 300, first.y + 45);
    await zoomTo(2);
    expect([await copied(page), await status()]).toEqual(['Un premier\net second', '']);
  });

  test('the raised number of a note does not join the amount before it in a copy', async () => {
    // The digits are set smaller and 7 points above the line, then size and height go back to
    // normal for the text that follows.
    const raised = (digits: string) => `/F 12 Tf 7 Ts (${digits}) Tj /F 20 Tf 0 Ts`;
    const line = `(1 200) Tj ${raised('3')} ( euros, 25 m) Tj ${raised('2')} (, 12,) Tj ${raised('50')} ( euros) Tj`;
    const { page, drag } = await open(numberedPages(1, { P1text: `<<>> stream BT /F 20 Tf 20 600 Td ${line} ET` }));
    const first = (await page.getByText('1 200').boundingBox()) as DOMRect;
    await drag(first.x + 1, first.y + 8, first.x + 450, first.y + 8);
    // The same raised form is read in three ways. After the amount 1 200 the 3 becomes ³, or it
    // would read as 1 2003; after "m" the 2 stays a plain digit; and 50 after "12," completes the
    // amount.
    expect(await copied(page)).toBe('1 200³ euros, 25 m2, 12,50 euros');
  });

  test('a copy has a bar for a redacted name', async () => {
    // The black rectangle fills the gap between the two pieces of text, where no letters are left.
    // The bar in the copy stands for it.
    const text =
      '<<>> stream BT /F 20 Tf 20 600 Td (Mme ) Tj 120 0 Td (, absente) Tj ET q\n0 0 0 rg\n70 598 69 20 re\nf\nQ';
    const { page, drag } = await open(numberedPages(1, { P1text: text }));
    await page.getByText('█████').waitFor({ state: 'attached' });
    const first = (await page.getByText('Mme', { exact: true }).boundingBox()) as DOMRect;
    await drag(first.x + 1, first.y + 8, first.x + 450, first.y + 8);
    expect(await copied(page)).toBe('Mme █████, absente');
  });

  test('a drag over rows of a table takes the name of two lines too that its spreadsheet has written last', async () => {
    const at = (text: string, x: number, y: number) => `1 0 0 1 ${x} ${y} Tm (${text}) Tj`;
    const row = (name: string, amount: string, y: number) => [name && at(name, 60, y), at(amount, 300, y)].join(' ');
    const rows = [
      row('Garage', '12,50', 600),
      row('', '20,00', 550),
      row('Loyer', '31,75', 500),
      row('Eau', '4,10', 450),
    ];
    const last = `${at('Entretien du', 60, 558)} ${at('Pays de Bray', 60, 542)}`;
    const text = `<<>> stream BT /F 14 Tf ${rows.join(' ')} ${last} ET`;
    const { page, drag } = await open(numberedPages(1, { P1text: text }));
    const first = (await page.getByText('Garage').boundingBox()) as DOMRect;
    const end = (await page.getByText('31,75').boundingBox()) as DOMRect;
    await drag(first.x + 1, first.y + 8, end.x + end.width + 5, end.y + 8);
    // In the order of the file the name comes after "Eau", which is outside the drag. It is still
    // taken, in the row where it is seen, and "Eau" is left out.
    expect(await copied(page)).toBe('Garage 12,50\nEntretien du Pays de Bray 20,00\nLoyer 31,75');
  });

  test('Shift and a click in the margin select up to there', async () => {
    const { page, status } = await open(numberedPages(1, { P1text: LINES }));
    const first = (await page.getByText('Un premier').boundingBox()) as DOMRect;
    await page.mouse.click(first.x + 1, first.y + 8);
    await page.keyboard.down('Shift');
    await page.mouse.click(first.x + 300, first.y + 45);
    await page.keyboard.up('Shift');
    expect([await copied(page), await status()]).toEqual(['Un premier\net second', '']);
  });

  test.each([0, 90, 180])(
    'on a page turned by %d°, a drag selects from the nearest text, and a click the page',
    async turn => {
      const { page, drag, box, zoomTo, scrollTo, status } = await open(
        numberedPages(9, { P1text: LINES, P1: `/Rotate ${turn}` }),
      );
      await zoomTo(0.5);
      const { x, y, width, height } = await box(1);
      // From the margin before the first line to the one after it, whichever way they run.
      const [from, to] = {
        0: [
          [5, 95],
          [295, 95],
        ],
        90: [
          [305, 5],
          [305, 295],
        ],
        180: [
          [295, 305],
          [5, 305],
        ],
      }[turn] as [[number, number], [number, number]];
      await page.getByText('Un premier').waitFor();
      await drag(x + from[0], y + from[1], x + to[0], y + to[1]);
      expect([await copied(page), await status()]).toEqual(['Un premier', '']);

      await page.mouse.click(x + width - 5, y + height - 5);
      expect(await status()).toBe('1 page(s) sélectionnée(s)');
      await scrollTo(2000);
      // Moving on to other pages gives up the selection of the page.
      expect(await status()).toBe('');
    },
  );

  test('pieces of text that overlap are selected in one colour', async () => {
    // The second piece begins 20 points after the start of the first, before the first one ends.
    const overlapping = '<<>> stream BT /F 20 Tf 100 600 Td (ooo) Tj 20 0 Td (ooo) Tj ET';
    const { page, drag, zoomTo, colors } = await open(numberedPages(1, { P1text: overlapping }));
    await zoomTo(2);
    const [first, last] = [page.getByText('ooo').first(), page.getByText('ooo').last()];
    const [left, right] = [(await first.boundingBox()) as DOMRect, (await last.boundingBox()) as DOMRect];
    await drag(left.x - 20, left.y + 20, right.x + right.width + 20, left.y + 20);
    // Above the letters.
    const shown = await colors(left.x + 2, left.y + 3, right.x + right.width - left.x - 4, 2);
    // If each piece were coloured by itself, the overlap would be darker and count as a second
    // colour. White would mean a gap in the selection.
    expect([Object.keys(shown).length, '255,255,255' in shown]).toEqual([1, false]);
  });

  test('a selection over many pages loses none of them, even if it is copied before their text is there', async () => {
    const { page, scrollTo } = await open(numberedPages(80));
    await page.getByText('P1', { exact: true }).click({ position: { x: 1, y: 8 } });
    // The browser limits this to the end of the document, so page 1 is far out of view when the
    // selection is extended.
    await scrollTo(1e6);
    await page.evaluate(() => navigator.clipboard.writeText('avant'));
    await page.getByText('P80').click({ modifiers: ['Shift'], position: { x: 1, y: 8 } });
    // The browser tells of a selection after the click, and nobody presses keys within the same frame.
    await page.evaluate(() => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))));
    await page.keyboard.press('Control+c');
    // The click falls before the letters of P80, so the selection ends there and takes in 79
    // names.
    const names = Array.from({ length: 79 }, (_, index) => `P${index + 1}`);
    const clipboard = () => page.evaluate(() => navigator.clipboard.readText());
    // The copy may be finished some time after the keys, once the text of the pages has been read.
    // An empty clipboard or the word from before means that it is still under way.
    await expect.poll(clipboard).not.toMatch(/^(avant)?$/);
    expect((await clipboard()).trim().split('\n')).toEqual(names);

    // Who takes a tool that marks text wants all of it marked, in one step.
    await page.evaluate(() => window.probe.chooseTool('highlight'));
    const marked = () =>
      page.evaluate(() =>
        window.probe.app
          .get(window.probe.slices.documentState)
          .pages.flatMap(({ annotations }) => annotations.map(({ contents }) => contents)),
      );
    await expect.poll(marked).toEqual(names);
    // All 79 marks must form one step, so a single undo removes them.
    await page.keyboard.press('Control+z');
    await expect.poll(marked).toEqual([]);
  });

  test('nothing is copied where the author forbids it', async () => {
    const { page } = await open(protectedByQpdf(numberedPages(1), '', ['256', '--extract=n']));
    // The selection is made by script, so the copy is tested whether or not the mouse can select
    // here.
    await page.getByText('P1').evaluate(text => getSelection()?.selectAllChildren(text));
    expect(await copied(page)).not.toContain('P1');
    await page.getByText('P1').click({ button: 'right' });
    expect(await page.getByRole('menuitem', { disabled: true }).allInnerTexts()).toEqual([
      'Copier (interdit par l’auteur)',
    ]);
    await page.keyboard.press('Escape');
    await page.getByText('P1').dblclick();
    // Not the field that takes what is typed until the paragraph is open.
    const paragraph = page.locator('[contenteditable][aria-label="Texte"]');
    await paragraph.press('Control+a');
    // The ban also holds while the paragraph is open for editing: the clipboard keeps its earlier
    // word. Cutting is checked too, because it would both copy the text and remove it.
    expect(await copied(page)).toBe('avant');
    await page.keyboard.press('Control+x');
    expect(await paragraph.innerText()).toBe('P1');
  });

  test('for screen readers: all pages within the threshold, from the top, with recognised words; no more pictures', async () => {
    const upwards = '<<>> stream BT /F 20 Tf 100 100 Td (bas) Tj 0 400 Td (haut) Tj ET';
    const { page, inPage, sheet } = await open(numberedPages(12, { P12text: upwards }));
    await inPage(() => window.probe.setAccessibility({ allPages: true, largeThreshold: 11 }));
    // Twelve pages exceed a threshold of 11, so the last one, far below the view, has no sheet.
    // With 12 the number is just within bounds.
    expect(await sheet(12).count()).toBe(0);
    await inPage(() => {
      window.probe.setAccessibility({ allPages: true, largeThreshold: 12, readingOrder: 'leftRight' });
      window.probe.app.doc.update(pages =>
        pages.map(page => ({ ...page, ocrWords: [{ text: 'lu', rect: [9, 9, 30, 20] }] })),
      );
    });
    // The file writes "bas" before "haut", but "haut" is higher on the page and is read first. The
    // recognised word follows both.
    await expect.poll(() => sheet(12).textContent()).toBe('hautbaslu');
    expect(await page.locator('.viewer canvas').count()).toBeLessThan(4);
  });

  test.each([0, 90])('on a page turned by %d°, marks and corrections lie on the text', async rotation => {
    const { page, inPage } = await open(numberedPages(1, { P1text: LINES, P1: `/Rotate ${rotation}/UserUnit 2` }), {
      query: '?offers',
    });
    async function choose(entry: string) {
      await page.getByText('et second').click({ button: 'right' });
      await page.getByRole('menuitem', { name: entry }).click();
    }
    // A precision of -1 allows a difference of less than 5 points, enough for the metrics of a
    // font but far less than the 40 points between the lines.
    const around = (value: number) => expect.closeTo(value, -1);
    // The corners are in the page's own units, so neither the rotation nor the user unit of 2
    // changes them. For a baseline at 600 the mark reaches from 596 to 618.
    const quads = [
      [100, 596, 201, 618],
      [100, 556, 187, 578],
    ].map(rect => rect.map(around));

    await choose('Sélectionner le texte de la page');
    await choose('Surligner');
    expect(await page.evaluate(lastMark)).toMatchObject({
      kind: 'highlight',
      author: 'Durand',
      contents: 'Un premier\net second',
      quads,
    });

    await choose('Sélectionner le texte de la page');
    await choose('Proposer une insertion après…');
    // The line break confirms the entry, and the blanks around the word are dropped from the
    // comment.
    await page.keyboard.type(' fin \n');
    expect(await page.evaluate(lastComment)).toMatchObject({
      kind: 'caret',
      contents: 'fin',
      at: [around(187), around(559)],
    });

    await inPage(() => window.probe.chooseTool('textAnnotation'));
    await choose('Sélectionner le texte de la page');
    await page.keyboard.type('xy\n');
    expect(await page.evaluate(lastComment)).toMatchObject({
      kind: 'strikeout',
      contents: 'xy',
      subject: expect.stringMatching(/^Remplacer «\sUn/),
      quads,
    });
    await page.getByText('Un premier').click();
    await page.keyboard.type('z\n');
    // The click hits the middle of the line, (100 + 201) / 2 or about 150. The caret goes between
    // two letters, so this precision leaves about 10 points of room.
    expect(await page.evaluate(lastComment)).toMatchObject({
      kind: 'caret',
      contents: 'z',
      at: [expect.closeTo(150, -1.3), around(599)],
    });
  });

  test('a correction that is being typed is given up by Escape alone', async () => {
    const { page, inPage } = await open(numberedPages(1, { P1text: LINES }));
    async function correct(text: string) {
      await inPage(() => window.probe.chooseTool('textAnnotation'));
      await page.getByText('Un premier').dblclick();
      await page.keyboard.type(text);
    }
    const kept = () =>
      page.evaluate(() => {
        const { app, slices } = window.probe;
        return app.get(slices.documentState).pages.flatMap(({ annotations }) => annotations.map(a => a.contents));
      });
    // Four corrections end in four ways: by Escape, Control+Enter, a click elsewhere and another
    // tool. The list at the end lacks just the first.
    await correct('a ');
    await page.keyboard.press('Escape');
    await correct('b');
    await page.keyboard.press('Control+Enter');
    await correct('c');
    await page.locator('.viewer').click({ position: { x: 3, y: 3 } });
    await correct('d');
    await inPage(() => window.probe.chooseTool('select'));
    await expect.poll(kept).toEqual(['b', 'c', 'd']);
  });

  test('where the text runs up the page, each line is marked by itself', async () => {
    // The matrix turns the text to run upwards, so the step of 12 points to the next line leads to
    // the right: the baselines lie at x = 100 and x = 112.
    const upwards = '<<>> stream BT /F 10 Tf 0 1 -1 0 100 100 Tm (Un premier) Tj 0 -12 Td (et second) Tj ET';
    const { page } = await open(numberedPages(1, { P1text: upwards }), { query: '?offers' });
    for (const entry of ['Sélectionner le texte de la page', 'Souligner']) {
      await page.getByText('et second').click({ button: 'right' });
      await page.getByRole('menuitem', { name: entry }).click();
    }
    const around = (value: number) => expect.closeTo(value, -1);
    // Each mark is a narrow upright strip from 8 points left of its baseline to 2 right of it. One
    // mark around both lines would be a single, wider box.
    expect(await page.evaluate(lastMark)).toMatchObject({
      rotation: 90,
      quads: [
        [92, 100, 102, 150],
        [104, 100, 114, 145],
      ].map(rect => rect.map(around)),
    });
  });
});

describe('aids', () => {
  test('a guide is pulled from a ruler, snaps to the grid, and goes when it is dropped off the page', async () => {
    const { page, command, zoomTo, scrollTo, drag, box } = await open(numberedPages(2));
    const guides = () =>
      page.evaluate(() =>
        window.probe.app.get(window.probe.slices.placedGuides).guides.map(({ axis, pos }) => [axis, pos]),
      );
    await command('toggleRulers');
    await zoomTo(0.5);
    await scrollTo(0);
    const { x, y } = await box(1);
    // The pull starts on the ruler above the page and ends 50 pixels down the page, which is 100
    // points at scale 0.5. The second pull ends left of the page and leaves no guide.
    await drag(x + 50, VIEW_TOP + 10, x + 50, y + 50);
    await drag(x + 50, VIEW_TOP + 10, x - 50, y + 80);
    expect([await guides(), await page.locator('.guide-grip').count()]).toEqual([[['h', 100]], 2]);

    for (const id of ['toggleGrid', 'snapToGrid'] as const) await command(id);
    await drag(x + 50, y + 50, x + 50, y + 72);
    // The pointer is let go at 72 pixels, or 144 points. The nearest grid line is the one at 5
    // centimetres, about 141.7 points.
    expect(await guides()).toEqual([['h', expect.closeTo((5 * 72) / 2.54)]]);
    await page.locator('.guide-grip').last().dblclick();
    expect(await guides()).toEqual([]);
    // This pull comes from the ruler on the left, and the guide is then taken by the line itself
    // and dropped outside the page.
    await drag(VIEW_LEFT + 10, 300, x + 100, y + 20);
    await drag(x + 100, y + 20, x - 50, y + 20);
    expect(await guides()).toEqual([]);
  });

  test('the settings of the grid are checked, and kept for the next start', async () => {
    const { page, command } = await open(numberedPages(1));
    await command('viewAidsSettings');
    const step = page.getByRole('spinbutton', { name: 'Pas de la grille' });
    // This is about 1.998 points, which the dialog refuses; the button stays locked while the
    // message is shown.
    await step.fill('0,0705');
    await page.getByText('Le pas de la grille est trop petit.').waitFor();
    expect(await page.getByText('OK').isDisabled()).toBe(true);
    await step.fill('2,54');
    // The focus leaves the field before the unit changes. The step keeps its length, so 2,54
    // centimetres read as 1 inch.
    await page.keyboard.press('Shift+Tab');
    await page.getByLabel('Unité des règles').selectOption({ label: 'Pouces' });
    expect(await step.inputValue()).toBe('1');
    await page.getByText('OK').click();
    const stored = await page.evaluate(() => JSON.parse(localStorage.getItem('quorvin-pdf.viewAids') ?? ''));
    // The step is stored in points whatever the unit shown: one inch is 72.
    expect(stored).toMatchObject({ unit: 'in', gridStep: expect.closeTo(72) });
  });

  test('the loupe shows what its frame lies on, beside it; its frame is as large as it has room for', async () => {
    const { page, zoomTo, scrollTo, inPage, box, colors } = await open(
      numberedPages(1, { P1: '/Rotate 90', P1text: '<<>> stream 1 0 0 rg 100 100 20 10 re f' }),
    );
    await zoomTo(1);
    await scrollTo(0);
    await inPage(() => window.probe.chooseTool('loupe'));
    const { x, y, width, height } = await box(1);
    // The page is turned, so the red rectangle is 10 wide and 20 high, from 100, 100 to 110, 120.
    // The click hits its centre.
    await page.mouse.click(x + 105, y + 110);
    const picture = page.getByRole('img', { name: 'Zone agrandie ×3 de la page 1' });
    await picture.locator('canvas').waitFor();
    const shown = (await picture.boundingBox()) as DOMRect;
    // At ×3 the window of 540 pixels shows 180 of the page. It stands to the right of the frame:
    // half the frame, 90, and a gap of 9 from the click.
    expect(shown).toMatchObject({ x: near(x + 105 + 90 + 9), width: 540, height: 330 });
    // The sample is a little larger than the enlarged rectangle, so counting exactly 30 by 60 red
    // pixels proves both its size and its place in the middle.
    expect((await colors(shown.x + 250, shown.y + 130, 40, 70))['255,0,0']).toBe(30 * 60);
    // Comments and answers are cut off at the edges of the page only.
    const layers = await picture.locator('.still-layers').boundingBox();
    expect(layers).toMatchObject({ width: near(3 * width), height: near(3 * height) });

    const frameWidth = async () => (await page.locator('.loupe-frame').boundingBox())?.width;
    await page.getByLabel('Grossissement').selectOption({ label: '× 8' });
    // The greater factor needs a smaller piece of the page. At ×2 the frame is again 180 wide, as
    // it was at ×3.
    expect(await frameWidth()).toBeLessThan(91);
    await page.getByLabel('Grossissement').selectOption({ label: '× 2' });
    expect(await frameWidth()).toBe(180);
    await page.keyboard.press('Escape');
    expect(await page.locator('.loupe-frame, .loupe-window').count()).toBe(0);
  });

  test('the enlarged view turns its own pages, and stays in the window', async () => {
    const { page, command, drag, current } = await open(numberedPages(2, { P2: '/Rotate 90' }));
    await command('pageWindow');
    await page.getByRole('dialog').getByRole('button', { name: 'Page suivante' }).click();
    const shown = page.getByRole('img', { name: 'Page 2 à 150 %' }).locator('[data-state=drawn]');
    // Turned, the page is 800 by 600 points, and 150 % makes that 1200 by 900. The view behind the
    // dialog stays on page 1.
    expect([await shown.boundingBox(), await current()]).toMatchObject([{ width: 1200, height: 900 }, 1]);
    await drag(600, 215, 1190, 215);
    // The drag would carry the dialog 590 pixels to the right, but it stops where its width of 640
    // reaches the edge of the window at 1200.
    expect((await page.getByRole('dialog').boundingBox())?.x).toBe(1200 - 640);
  });
});
