import { expect, test } from 'vitest';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { fontChanges, matchFamily } from './fontChanges';

const ENTRIES = [
  { id: 'times', label: 'Times' },
  { id: 'courier', label: 'Courier' },
  { id: 'Gill Sans', label: 'Gill Sans' },
];

test.each([
  ['TIMES', 'times'],
  ['  gill sans ', 'Gill Sans'],
  ['Tim', undefined],
  [' ', undefined],
])('the font meant by "%s" is %s', (typed, id) => expect(matchFamily(typed, ENTRIES)).toBe(id));

test('only what was changed is applied, and what was taken away is cleared', () => {
  const before = { ...DEFAULT_TEXT_STYLE, underline: true, outline: true, outlineColor: [1, 0, 0] } as const;
  const { outlineColor: _, ...hollow } = before;
  expect(fontChanges(before, { ...before, underlineStyle: 'dotted' })).toEqual({ underlineStyle: 'dotted' });
  expect(fontChanges(before, { ...hollow, color: [0, 0, 0], strike: false })).toStrictEqual({
    outlineColor: undefined,
  });
});
