/*
 * Judges drawing by counting pixels: an area of the screen is read as a table from each colour,
 * written "r,g,b", to the number of its pixels. Hard-edged shapes give exact counts, while letters
 * are compared with an earlier reading or by their number of shades. Changes to preferences,
 * layers or comments go through the running page, and the areas are read again once it has been
 * drawn. The last tests leave the page's pixels for damaged pages, previews of recent files and
 * substitute fonts.
 */
import { describe, expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { protectedByQpdf } from '../pdfReaders';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

const [BLACK, WHITE, YELLOW] = ['0,0,0', '255,255,255', '255,255,0'];

/** Each thing in a band of its own, 40 points high, from the top of a page of 300 × 200. */
const BANDS = {
  text: 'BT /F 36 Tf 10 167 Td (HOW) Tj ET',
  line: '10 w 10 140 m 200 140 l S',
  curve: '2 w 10 85 m 60 130 120 60 200 115 c S',
  // Of four pixels, over a word.
  photo:
    'BT /F 30 Tf 20 50 Td (HHH) Tj ET q 200 0 0 40 0 40 cm BI /W 2 /H 2 /BPC 8 /CS /RGB /F /AHx ID 101010 C03020 2040E0 F0F0F0> EI Q',
  small: 'BT /F 4 Tf 10 20 Td (minuscule minuscule) Tj ET',
};

/**
 * At zoom 1 a point is one pixel, so the five bands of 40 fill the page's height of 200. A band
 * reading covers 200 × 40 pixels, 8000 in all.
 */
async function openBands() {
  const viewer = await open(handmade('A', { Atext: `<<>> stream ${Object.values(BANDS).join(' ')}` }));
  await viewer.zoomTo(1);
  const { x, y } = await viewer.box(1);
  return {
    ...viewer,
    // The place of a band is its index among the keys: "photo" is the fourth and starts 120 below
    // the top. Changing the order of the keys without the coordinates in the streams would read
    // the wrong bands.
    band: (name: keyof typeof BANDS) => viewer.colors(x, y + 40 * Object.keys(BANDS).indexOf(name), 200, 40),
  };
}

describe('reading colours', () => {
  test('yellow on black for black text alone: a line stays black, and a photograph as it is', async () => {
    const { band, inPage } = await openBands();
    // Both are read before the colours change, as the measure for what follows.
    const [text, photo] = [await band('text'), await band('photo')];
    await inPage(() => window.probe.setAccessibility({ colors: 'contrast', scope: 'blackText' }));
    // Black and yellow must take over the exact counts of black and white. Shades at the edges of
    // letters are left out of the comparison.
    expect(await band('text')).toMatchObject({ [YELLOW]: text[BLACK], [BLACK]: text[WHITE] });
    // The line stays black on a ground that has become black, so the whole band of 8000 pixels is
    // black.
    expect([await band('line'), await band('photo')]).toEqual([{ [BLACK]: 8000 }, photo]);

    await inPage(() => window.probe.setAccessibility({ colors: 'contrast', scope: 'blackTextAndLines' }));
    // The line is 190 long and 10 thick: 1900 pixels turn yellow and 6100 of the 8000 stay black.
    expect([await band('line'), await band('photo')]).toEqual([{ [YELLOW]: 1900, [BLACK]: 6100 }, photo]);
  });

  test('for all colours, also with hard edges', async () => {
    const { band, inPage } = await openBands();
    await inPage(() => window.probe.setAccessibility({ colors: 'contrast' }));
    // Accepts colours with equal red and green and no blue, which are the steps from black to
    // yellow: "120,120,0" passes, "192,48,32" is listed as wrong.
    expect(Object.keys(await band('photo')).filter(color => !/^(\d+),\1,0$/.test(color))).toEqual([]);
    await inPage(() => window.probe.setRenderPrefs({ textSmoothing: 'none' }));
    // Without smoothing there are no steps between the two colours.
    expect(Object.keys(await band('text')).sort()).toEqual([BLACK, YELLOW]);
  });
});

test('edges, thin lines and small text are drawn as the user wants, each without the others', async () => {
  const { page, band, settled } = await openBands();
  const shades = async (name: keyof typeof BANDS) => Object.keys(await band(name));
  // The preferences given replace those of the call before, which is why the text is back to its
  // usual look once smoothLines is set. Waiting until the page is settled keeps old pixels out of
  // the next reading.
  const prefer = (prefs: object) => page.evaluate(prefs => window.probe.setRenderPrefs(prefs), prefs).then(settled);
  const usual = {
    text: await band('text'),
    curve: await band('curve'),
    photo: await band('photo'),
    small: await band('small'),
  };

  await prefer({ textSmoothing: 'none' });
  // Two shades mean hard edges. The curve and the photograph must match their first readings pixel
  // for pixel in number, so the setting reaches text alone.
  expect([(await shades('text')).length, await band('curve'), await band('photo')]).toEqual([
    2,
    usual.curve,
    usual.photo,
  ]);
  await prefer({ smoothLines: false });
  expect([(await shades('curve')).length, await band('text')]).toEqual([2, usual.text]);

  // A grey has three equal channels and leaves one value in the set; "120,80,60" leaves three.
  // Smoothing for LCD screens tints the edges of letters, which grey smoothing does not.
  const isColoured = (color: string) => new Set(color.split(',')).size > 1;
  await prefer({ textSmoothing: 'lcd' });
  expect([Object.keys(usual.text).some(isColoured), (await shades('text')).some(isColoured)]).toEqual([false, true]);

  await prefer({ greekText: true });
  expect(await band('text')).toEqual(usual.text);
  // The text of 4 points loses its letter shapes and with them most of its shades, while that of
  // 36 points keeps its usual reading.
  expect([Object.keys(usual.small).length > 20, (await shades('small')).length < 8]).toEqual([true, true]);

  await prefer({ thinLines: true });
  // Everything that is not white belongs to the line. At most two pixels over a length of 190 may
  // remain, 380 instead of the usual 1900.
  expect(8000 - ((await band('line'))[WHITE] ?? 0)).toBeLessThanOrEqual(2 * 190);
});

test.each([1, 2])(
  'an A0 page at the highest zoom is sharp wherever one looks, on a screen of density %d',
  async density => {
    // A red page with a black square of 10 points near two opposite corners. Counted from the top
    // left, they are at [10, 10] and [2364, 3350], the places looped over below.
    const squares = 'q 1 0 0 rg 0 0 2384 3370 re f 0 g 10 3350 10 10 re 2364 10 10 10 re f Q';
    const pdf = handmade('A', { A: '/MediaBox[0 0 2384 3370]', Atext: `<<>> stream ${squares}` });
    const { zoomTo, scrollTo, box, colors } = await open(pdf, { deviceScaleFactor: density });
    await zoomTo(4);
    // At zoom 4 a square measures 40 CSS pixels within a reading of 60. Density 1 gives 1600 black
    // and 2000 red pixels, density 2 gives 6400 and 8000. A blurred edge would add a third colour
    // and fail.
    const sharp = { [BLACK]: (40 * density) ** 2, '255,0,0': (60 ** 2 - 40 ** 2) * density ** 2 };
    for (const [left, top] of [
      [10, 10],
      [2364, 3350],
    ] as const) {
      await scrollTo(4 * top - 100, 4 * left - 100);
      const { x, y } = await box(1);
      // Sharpness may come a little after scrolling, so the reading is repeated until it fits.
      await expect.poll(() => colors(x + 4 * left - 10, y + 4 * top - 10, 60, 60)).toEqual(sharp);
    }
  },
);

test('pictures are kept up to a budget, and those that were released are drawn again', async () => {
  const { page, zoomTo, scrollTo, sheet, box, colors } = await open(numberedPages(2000));
  await zoomTo(3);
  const pictures = [];
  for (let number = 1; number <= 12; number++) {
    // At zoom 3 a page is 2400 high with a gap of 16, so page 3 starts at 4832.
    await scrollTo((number - 1) * 2416 + 500);
    pictures.push(await sheet(number).locator('canvas').elementHandle());
  }
  // A released canvas has width 0. The handles still reach canvases that have left the page, so
  // all twelve can be asked.
  const kept = await page.evaluate(
    canvases => canvases.map(canvas => Number((canvas as HTMLCanvasElement).width > 0)),
    pictures,
  );
  // The six pages seen last keep their pictures, and the six before them have been released.
  expect(kept.join('')).toBe('000000111111');
  // Of 2000 pages, only those near the view may have elements, previews included.
  expect(await page.locator('.viewer-page, .thumb').count()).toBeLessThan(25);

  // Page 10 is among those kept, so going back must show the very same canvas element and not a
  // new one.
  await scrollTo(9 * 2416 + 500);
  expect(
    await sheet(10)
      .locator('canvas')
      .evaluate((canvas, before) => canvas === before, pictures[9]),
  ).toBe(true);
  await scrollTo(1700);
  const { x, y } = await box(1);
  // The picture of page 1 was released, so black pixels where its number stands prove that it was
  // drawn again.
  expect((await colors(x + 60, y + 1890, 90, 70))[BLACK]).toBeGreaterThan(100);
});

test('a layer that is hidden leaves the pages in view and those that were kept', async () => {
  const layered = '<<>> stream /OC/L BDC 0 0 600 800 re f EMC';
  const { scrollTo, inPage, colors } = await open(
    numberedPages(5, {
      P1text: layered,
      P5text: layered,
      resources: '<</Font<</F @font>>/Properties<</L @layer>>>>',
      layer: '<</Type/OCG/Name(L)>>',
      catalog: '/OCProperties<</OCGs[@layer]/D<<>>>>',
    }),
  );
  // Far past the end, the scroll stops at the last page. Page 1 was drawn at opening and page 5 is
  // drawn now, so both exist before the layer is hidden.
  await scrollTo(1e6);
  expect(await colors(700, 400)).toEqual({ [BLACK]: 1 });
  // The visibility is changed in the PDF's own configuration first; bumpLayers then has the pages
  // drawn with it. If the configuration were missing, nothing would be hidden and the next reading
  // would stay black.
  await inPage(async () => {
    const config = await window.probe.app.doc.sources()[0]?.contentConfig;
    for (const [id] of config ?? []) config?.setVisibility(id, false);
    window.probe.bumpLayers();
  });
  expect(await colors(700, 400)).toEqual({ [WHITE]: 1 });
  await scrollTo(0);
  // Page 1 was out of view during the change. Black here would mean that its old picture was shown
  // again.
  expect(await colors(700, 400)).toEqual({ [WHITE]: 1 });
});

test('a comment of the file is seen once, with the look that it has, wherever it is moved', async () => {
  // Builds a look of 10 × 10 points in one colour. For the highlight, the first ">>" is replaced
  // to add resources with the Multiply blend mode, which its stream selects with /G gs.
  const square = (color: string) => `<</Subtype/Form/BBox[0 0 10 10]>> stream ${color} rg 0 0 10 10 re f`;
  const { zoomTo, box, colors, inPage } = await open(
    handmade('A', {
      A: '/Rotate 90/Annots[@mark @square @field]',
      Atext: '<<>> stream 0 0 1 rg 50 150 10 5 re f BT /F 11 Tf 11 184 Td (H) Tj ET',
      mark: '<</Subtype/Highlight/Rect[0 190 10 200]/C[1 1 0]/QuadPoints[0 200 10 200 0 190 10 190]/AP<</N @multiplied>>>>',
      square: '<</Subtype/Square/Rect[20 190 30 200]/AP<</N @red>>>>',
      field: '<</Subtype/Widget/FT/Tx/T(nom)/V(Dupont)/Rect[40 190 50 200]/AP<</N @black>>>>',
      multiplied: `${square('/G gs 1 1 0').replace('>>', '/Resources<</ExtGState<</G<</BM/Multiply>>>>>>>>')}`,
      red: square('1 0 0'),
      black: square('0 0 0'),
    }),
  );
  await zoomTo(1);
  const { x, y } = await box(1);
  /** Of 10 × 10 points at a place of the page, which is turned. */
  const at = (left: number, bottom: number) => colors(x + bottom, y + left, 10, 10);
  // The places are the highlight, the square, the form field, and an empty spot whose lower half
  // is a blue strip. The strip is 5 of 10 points high, hence 50 blue and 50 white pixels.
  const places = () => Promise.all([at(0, 190), at(20, 190), at(40, 190), at(50, 150)]);
  const RED = '255,0,0';
  const asInFile = [{ [YELLOW]: 100 }, { [RED]: 100 }, { [BLACK]: 100 }, { '0,0,255': 50, [WHITE]: 50 }];
  await expect.poll(places).toEqual(asInFile);

  // The highlight moves onto the blue strip and the other comments are removed. The form field is
  // expected to stay, since it is not one of the page's annotations here.
  await inPage(() =>
    window.probe.app.doc.update(pages =>
      pages.map(page => ({
        ...page,
        annotations: page.annotations.flatMap(comment =>
          comment.kind === 'highlight' ? { ...comment, quads: [[50, 150, 60, 160]] } : [],
        ),
      })),
    ),
  );
  // Both old places are white, so neither look is still drawn from the file. Yellow multiplied
  // with blue is black, and with white it stays yellow: 50 pixels of each.
  await expect
    .poll(places)
    .toEqual([{ [WHITE]: 100 }, { [WHITE]: 100 }, { [BLACK]: 100 }, { [BLACK]: 50, [YELLOW]: 50 }]);
  // Only a part was drawn anew. It fits what is around it.
  const all = await colors(x, y, 200, 300);
  // This has the page drawn again, so equal counts mean that the partial drawing left no seam or
  // remainder.
  await inPage(() => window.probe.bumpLayers());
  expect(await colors(x, y, 200, 300)).toEqual(all);
  await inPage(() => window.probe.app.doc.undo());
  await expect.poll(places).toEqual(asInFile);
});

test('new highlights let through what lies below them, at every zoom', async () => {
  const { zoomTo, scrollTo, box, colors, inPage } = await open(
    handmade('A', { A: '/Rotate 90/MediaBox[0 0 600 800]', Atext: '<<>> stream 0 0 50 10 re f' }),
  );
  // Samples six spots of 4 × 4 pixels, scaled with the zoom. A spot with two colours gives a
  // joined string that matches none of those expected, so stray pixels are noticed.
  const seen = async (zoom: number) => {
    const { x, y } = await box(1);
    // The page is turned: its lower left corner is the upper left one.
    const at = (left: number, bottom: number) => colors(x + bottom * zoom, y + left * zoom, 4, 4);
    const places = await Promise.all([at(5, 5), at(5, 15), at(25, 15), at(45, 15), at(65, 15), at(85, 15)]);
    return places.map(place => Object.keys(place).join(' '));
  };
  // Yellow covers 0 to 40 and cyan 20 to 60, so they overlap from 20 to 40. The magenta mark comes
  // after the filled rectangle and lies on top of it.
  await inPage(() =>
    window.probe.app.doc.update(pages =>
      pages.map(page => {
        const common = { author: '', created: '', modified: '', contents: '', opacity: 1 };
        const mark = (id: string, from: number, to: number, color: [number, number, number]) =>
          ({ ...common, id, kind: 'highlight', color, quads: [[from, 0, to, 20]] }) as const;
        const filled = { color: [1, 0, 0], fill: [1, 0, 0], rect: [60, 0, 80, 20], width: 1 } as const;
        const annotations = [
          mark('yellow', 0, 40, [1, 1, 0]),
          mark('cyan', 20, 60, [0, 1, 1]),
          { ...common, ...filled, id: 'filled', kind: 'rectangle' } as const,
          mark('above', 60, 80, [1, 0, 1]),
        ];
        return { ...page, annotations };
      }),
    ),
  );
  // In order: yellow over black text stays black; yellow alone; yellow times cyan is green; cyan
  // alone; magenta times red stays red; beyond 80 there is no mark.
  const marked = [BLACK, YELLOW, '0,255,0', '0,255,255', '255,0,0', WHITE];
  // The last is too large for a single picture.
  for (const zoom of [1, 2, 8]) {
    await zoomTo(zoom);
    await scrollTo(0);
    await expect.poll(() => seen(zoom)).toEqual(marked);
  }
  await inPage(() => window.probe.app.doc.undo());
  // Without the marks, just the first spot still lies on black; the other five are white.
  await expect.poll(() => seen(8)).toEqual([BLACK, ...Array(5).fill(WHITE)]);
});

test('a page that the file has lost says so, and takes no other with it', async () => {
  // Latin-1 maps each byte to one character and back, so the file survives the trip through a
  // string unchanged.
  const text = Buffer.from(handmade('A B C')).toString('latin1');
  // Takes the object number of the second entry in Kids, which is page B.
  const [, lost] = /Kids\[ \d+ 0 R +(\d+)/.exec(text) ?? [];
  // The page's line becomes "null", padded with spaces to the old length. A shorter line would
  // shift all that follows, and the byte offsets in the file's cross-reference table would be
  // wrong.
  const damaged = text.replace(new RegExp(`(?<=\\n${lost} 0 obj\\n).*`), page => 'null'.padEnd(page.length));
  const { zoomTo, sheet, errors } = await open(Buffer.from(damaged, 'latin1'));
  await zoomTo(1);
  await expect
    .poll(() => Promise.all([1, 2].map(number => sheet(number).innerText())))
    .toEqual(['A', 'Cette page n’a pas pu être affichée.']);
  // Emptied in place, so that the errors of the lost page are gone from the array that the viewer
  // itself fills.
  errors.length = 0;
});

test('previews of recent files: once for each, 240 pixels wide, stored, and none of a locked file', async () => {
  const { page } = await open(handmade('A'));
  const files = {
    turned: handmade('A', { A: '/Rotate 90' }),
    locked: new Uint8Array(protectedByQpdf(handmade('A'), 'user', ['256'])),
  };
  // Four previews are asked for at once, with "turned" twice. The list of reads shows how often
  // file contents were really fetched.
  const outcome = await page.evaluate(async files => {
    const { recentThumbnail, pruneThumbnails } = window.probe;
    const reads: string[] = [];
    const preview = (location: string) =>
      recentThumbnail({ location, date: 'd' }, async () => {
        reads.push(location);
        return Reflect.get(files, location);
      });
    const [first, ...others] = await Promise.all(['turned', 'turned', 'locked', 'gone'].map(preview));
    const image = Object.assign(new Image(), { src: first });
    await image.decode();
    // Keys have the form location|date. Without any stored entry, parsing the empty string would
    // throw and fail the test.
    const stored = () => Object.keys(JSON.parse(localStorage.getItem('quorvin-pdf.recent-thumbnails') ?? ''));
    const before = stored();
    // The file now has another date, so the stored "turned|d" no longer belongs to it and must go.
    pruneThumbnails([{ location: 'turned', date: 'later' }]);
    return [image.width, image.height, others.map(Boolean), reads, before, stored()];
  }, files);
  // The page of 300 × 200 is seen as 200 × 300, so a width of 240 gives a height of 360. "turned"
  // is read once for both requests; the locked and the absent file are read but give no preview
  // and store nothing.
  expect(outcome).toEqual([240, 360, [true, false, false], ['turned', 'locked', 'gone'], ['turned|d'], []]);
});

test('the fonts that stand in on the screen are found, page after page', async () => {
  const font = (name: string) => `<</Type/Font/Subtype/Type1/BaseFont/${name}>>`;
  // ZapfDingbats and Inconnue are used on the second page alone, so a search that stops after the
  // first would not find them.
  const { page } = await open(
    handmade('A B', {
      resources: `<</Font<</F @font/Z ${font('ZapfDingbats')}/U ${font('Inconnue')}>>>>`,
      Btext: '<<>> stream BT /Z 9 Tf (a) Tj /U 9 Tf (a) Tj ET',
    }),
  );
  const shown = await page.evaluate(async () => {
    const fonts = ['Helvetica', 'ZapfDingbats', 'Inconnue', 'Absente'].map(name => ({
      name,
      type: 'Type1',
      embedded: false,
      subset: false,
    }));
    const [{ pdf }] = window.probe.app.doc.sources() as [never];
    // screenFonts yields the function that does the search; its third argument lists "helvetica"
    // alone.
    return Object.fromEntries(await (await window.probe.screenFonts())(pdf, fonts, ['helvetica'], ({ name }) => name));
  });
  // The listed name gives a system font, ZapfDingbats a bundled one, and the unknown name a
  // generic family. Absente is used on no page and so has no entry.
  expect(shown).toEqual({
    Helvetica: { kind: 'system', name: 'Helvetica' },
    ZapfDingbats: { kind: 'bundled', name: 'Foxit Dingbats' },
    Inconnue: { kind: 'generic', generic: 'sans-serif' },
  });
});
