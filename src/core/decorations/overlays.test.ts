import { expect, test } from 'vitest';
import { EMPTY_EXTRAS } from '../document/extras';
import { type Overlay, overlaysOf, withOverlays } from './overlays';
import { ALL_PAGES } from './pageRange';

const overlay = (name: string): Overlay => ({
  name,
  bytes: new Uint8Array(),
  pageCount: 1,
  pageIndex: 0,
  pageByPage: false,
  range: ALL_PAGES,
  behind: true,
});
const [a, b, c] = [overlay('a'), overlay('b'), overlay('c')];

test.each([
  { list: [], stored: { overlay: null, overlays: [] } },
  { list: [a, b], stored: { overlay: a, overlays: [b] } },
])('a list of $list.length replaces the overlays and is read back', ({ list, stored }) => {
  const extras = withOverlays({ ...EMPTY_EXTRAS, overlay: c, overlays: [c] }, list);
  expect(extras).toEqual({ ...EMPTY_EXTRAS, ...stored });
  expect(overlaysOf(extras)).toEqual(list);
});

test('either field may be absent', () => {
  expect(overlaysOf({ ...EMPTY_EXTRAS, overlay: a })).toEqual([a]);
  expect(overlaysOf({ ...EMPTY_EXTRAS, overlays: [b] })).toEqual([b]);
});
