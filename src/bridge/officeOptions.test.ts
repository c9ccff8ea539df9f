import { expect, test } from 'vitest';
import { officeOptions } from './officeOptions';

test('what a page sends becomes complete options', () => {
  expect(officeOptions(null)).toEqual({ comments: false, properties: false, bookmarks: 'headings' });
  expect(officeOptions({ comments: 1, properties: true, bookmarks: 'none', styles: [{ style: 'Titre' }] })).toEqual({
    comments: false,
    properties: true,
    bookmarks: 'none',
  });
});

test('bookmark styles are named, between levels 1 and 9, and 30 at most', () => {
  const levels = [undefined, 'x', 0, 2.6, -4, 12];
  const styles = [
    { style: '  ' },
    null,
    { style: 5 },
    ...Array.from({ length: 40 }, (_, i) => ({ style: `S${i}`, level: levels[i] })),
  ];
  const cleaned = officeOptions({ bookmarks: 'styles', styles }).styles;
  expect(cleaned).toHaveLength(30);
  expect(cleaned?.slice(0, 6).map(({ level }) => level)).toEqual([1, 1, 1, 3, 1, 9]);
  expect(cleaned?.[0]?.style).toBe('S0');
});
