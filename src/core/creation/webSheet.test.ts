import { expect, test } from 'vitest';
import { WEB_SHEET_DEFAULTS } from './webPages';
import { webMargins, webPageLayout, webSheetLayout } from './webSheet';

const fitted = { ...WEB_SHEET_DEFAULTS, margins: 10 };

test.each([
  ['a wide page is shrunk', fitted, 1600, 0.449, false],
  ['on a landscape sheet, when it would be too small', { ...fitted, landscapeBelow: 70 }, 1600, 0.654, true],
  ['a narrow one is never enlarged', { ...fitted, landscapeBelow: 70 }, 600, 1, false],
  ['nor is any shrunk out of sight', fitted, 20_000, 0.1, false],
  ['nor when it should keep its size', { ...fitted, fitWidth: false, landscapeBelow: 70 }, 1600, 1, false],
  ['a single page keeps its side', { ...fitted, landscapeBelow: 70, singlePage: true }, 1600, 0.449, false],
])('%s', (_, options, width, scale, landscape) => {
  const layout = webSheetLayout(options, width);
  expect([layout.scale, layout.landscape, layout.width]).toEqual([
    expect.closeTo(scale, 3),
    landscape,
    landscape ? 11.69 : 8.27,
  ]);
});

test('margins go from 0 to 40 mm, and a side without its own takes the common one', () => {
  const margins = webMargins({ margins: 50, marginTop: -3, marginLeft: Number.NaN, marginRight: 12 });
  expect(margins).toEqual({ top: 0, bottom: 40, left: 40, right: 12 });
  expect(webMargins({ margins: Number.NaN }).top).toBe(10);
});

test('a long page is one sheet, or several where readers could not open it', () => {
  const single = { ...fitted, singlePage: true };
  const long = webPageLayout(single, { width: 1436.7, height: 5000 });
  expect([long.scale, long.height]).toEqual([expect.closeTo(0.5, 3), expect.closeTo(27.03, 1)]);
  expect(webPageLayout({ ...single, landscape: true }, { width: 900, height: 5000 }).width).toBe(11.69);
  const { height, margins } = webPageLayout(single, { width: 700, height: 60_000 });
  expect(height).toBeLessThanOrEqual(200);
  expect(4 * (height - margins.top - margins.bottom)).toBeGreaterThan(60_000 / 96);
  expect(webPageLayout(single, null).height).toBe(11.69);
});
