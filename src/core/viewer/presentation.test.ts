import { expect, test } from 'vitest';
import { DEFAULT_PRESENTATION, nextAutoPage, parsePresentation } from './presentation';

test.each([
  ['{"seconds":12.6,"loop":true,"bar":"none"}', { seconds: 13, loop: true, bar: 'none' }],
  ['{"seconds":3601,"barOpacity":0.1,"background":"#fff","bar":"middle","clickNav":0}', {}],
  ['null', {}],
  ['{', {}],
])('%s', (stored, differences) => {
  expect(parsePresentation(stored)).toEqual({ ...DEFAULT_PRESENTATION, ...differences });
});

test('the automatic advance', () => {
  const next = [
    nextAutoPage(3, 5, false),
    nextAutoPage(4, 5, false),
    nextAutoPage(4, 5, true),
    nextAutoPage(0, 0, true),
  ];
  expect(next).toEqual([4, null, 0, null]);
});
