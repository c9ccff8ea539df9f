import { describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import {
  formatPageLabel,
  labelTexts,
  type PageLabelRange,
  rangesFromLabels,
  renumberPages,
} from '../document/pageLabels';
import { fromPageCrop, rectToPageCrop, showOnly, toPageCrop, validateCrop, whiteMargins } from '../geometry/crop';
import type { Rect } from '../geometry/geometry';
import { pageSize } from '../geometry/pageSize';
import { visibleBox } from '../pdf/pageBoxes';
import { parseExcludedPages, parsePageRange, rotationTargets } from './parsePageRange';
import { readPageLabels } from './storedPageLabels';

test.each([
  ['3, 1-4', [3, 1, 2, 4]],
  ['-2; 9 –,,007', [1, 2, 9, 10, 7]],
  ...['4-2', '0', '1.5', '11', '1 2', '-', '1-3-5', '+2', '1-3, a', ' ', ',;'].map(text => [text, null]),
] as [string, number[] | null][])('of ten pages, %j is %j', (text, pages) => {
  expect(parsePageRange(text, 10)).toEqual(pages);
  expect(parseExcludedPages(text, 10)).toEqual(text.trim() ? pages : []);
});

test.each([
  [{ pages: 'selected' }, [2, 5]],
  [{ parity: 'even', orientation: 'portrait' }, [2, 6]],
  [{ pages: 'range', range: '5, 3-4', parity: 'odd' }, [3, 5]],
  [{ pages: 'range' }, null],
] as const)('the rotation of %j turns %j', (choice, pages) => {
  const scope = {
    pages: 'all',
    current: 1,
    selected: [5, 2, 5, 9],
    range: '',
    parity: 'all',
    orientation: 'any',
  } as const;
  expect(rotationTargets({ ...scope, ...choice }, 6, page => page === 4)).toEqual(pages);
});

describe('page labels', () => {
  const tenPages = handmade(Array.from({ length: 10 }, (_, at) => `A${at}`).join(' '), {
    catalog: '/PageLabels<</Nums[0<</S/r>>]>>',
  });
  const textsOf = ({ doc, pages }: Awaited<ReturnType<typeof opened>>) =>
    labelTexts(rangesFromLabels(pages, readPageLabels(doc) ?? []), pages).join(' ');

  test('some pages are renumbered while the others keep their numbers, also once saved', async () => {
    const { doc, pages, save } = await opened(tenPages);
    const read = rangesFromLabels(pages, readPageLabels(doc) ?? []);
    const pageLabels = renumberPages(read, pages, 3, 1, { kind: 'new', style: 'D', prefix: '', start: 0 });
    expect(labelTexts(pageLabels, pages).join(' ')).toBe('i 1 2 3 v vi vii viii ix x');

    const { has, bytes } = await save(undefined, { pageLabels });
    expect(has.labels).toEqual(['0 </S /r>', '1 </S /D>', '4 </S /r /St 5>']);
    expect(textsOf(await opened(bytes))).toBe('i 1 2 3 v vi vii viii ix x');
    expect(renumberPages(pageLabels, pages, 1, 3, { kind: 'continue' })).toEqual(read);
  });

  test('unedited, a page keeps its label wherever it goes; removed, none is written', async () => {
    const { save } = await opened(tenPages, handmade('B1'));
    expect(textsOf(await opened((await save([8, 10, 3, 4])).bytes))).toBe('ix 2 iv v');
    expect((await save(undefined, { pageLabels: [] })).has.labels).toEqual([]);
  });

  test('a range ends with its first page', () => {
    const ranges: PageLabelRange[] = [
      { pageId: 'b', style: '', prefix: 'Garde', start: 1 },
      { pageId: 'gone', style: 'R', prefix: '', start: 1 },
    ];
    expect(
      labelTexts(
        ranges,
        [...'abc'].map(id => ({ id })),
      ),
    ).toEqual(['1', 'Garde', 'Garde']);
  });

  test.each([
    ['R', 1994, 'A-MCMXCIV'],
    ['a', 28, 'A-bb'],
    ['D', 0, 'A-1'],
    ['X', 2, 'A-'],
    ['A', 2 ** 40, 'A-1099511627776'],
  ])('style %s shows %i as %s', (style, value, text) => {
    expect(formatPageLabel(style, 'A-', value)).toBe(text);
  });
});

describe('a crop', () => {
  const A4: Rect = [0, 0, 595.28, 841.89];
  const shown = { left: 10, top: 20, right: 30, bottom: 40 };

  test('turns with the page', () => {
    expect(toPageCrop(shown, 90)).toEqual({ left: 20, top: 30, right: 40, bottom: 10 });
    for (const rotation of [0, 90, 180, -90, 45])
      expect(fromPageCrop(toPageCrop(shown, rotation), rotation)).toEqual(shown);
    expect(rectToPageCrop([0, 0, 100, 100], [120, 90, 10, 20])).toEqual({ left: 10, bottom: 20, right: 0, top: 10 });
  });

  test.each([
    [279.64, 279.64, undefined],
    [279.65, 279.65, 'trop petite'],
    [-1, 0, 'négatives'],
    [-1, Number.NaN, 'des nombres'],
  ])('of %d and %d is refused: %s', (left, right, reason) => {
    expect(validateCrop(A4, { ...shown, left, right }, 0)).toEqual(reason ? expect.stringContaining(reason) : null);
  });

  test.each<[what: string, kept: Rect, size: Rect | undefined, crop: object | undefined]>([
    ['what its file shows', [50, 0, 300, 200], undefined, undefined],
    ['less', [60, 0, 300, 200], undefined, { left: 10, bottom: 0, right: 0, top: 0 }],
    ['a border that its file hides', [20, 0, 290, 200], [0, 0, 300, 200], { left: 20, bottom: 0, right: 10, top: 0 }],
    ['all', [0, 0, 300, 200], [0, 0, 300, 200], undefined],
  ])('keeps of a page %s', (_, kept, size, crop) => {
    const inFile = pageSize([50, 0, 300, 200], 90);
    const shown = size && pageSize(size, 90);
    expect(showOnly(kept, inFile, inFile, [0, 0, 300, 200])).toEqual({ size: shown, crop });
  });

  test.each([
    ['/CropBox[400 150 -9 10]', [0, 10, 300, 150]],
    ['/CropBox[5 5 5 90]', [0, 0, 300, 200]],
    ['/CropBox[400 0 500 90]', [0, 0, 300, 200]],
    ['/MediaBox[0 0 0 0]', [0, 0, 612, 792]],
  ])('starts from what is seen of %s', async (A1, box) => {
    expect(visibleBox((await opened(handmade('A1', { A1 }))).doc.getPage(0))).toEqual(box);
  });

  test.each([
    [[239, 255, 255, 17], { top: 5, bottom: 44, left: 10, right: 89 }],
    [[240, 240, 240, 255], null],
    [[0, 0, 0, 16], null],
  ])('finds the margins around the pixel %j', (pixel, margins) => {
    const pixels = new Uint8Array(100 * 50 * 4).fill(255);
    pixels.set(pixel, (5 * 100 + 10) * 4);
    expect(whiteMargins(pixels, 100, 50)).toEqual(margins);
  });
});
