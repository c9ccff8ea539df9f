import { expect, test } from 'vitest';
import { defaultFieldBox } from './newField';

test.each([
  ['checkbox', 0, [100, 686, 114, 700]],
  ['text', 0, [100, 680, 280, 700]],
  // The page is seen on its side: what is wide there is high here.
  ['text', 90, [100, 700, 120, 880]],
] as const)('a new %s on a page turned by %i° hangs from its upper left corner', (kind, rotation, rect) => {
  expect(defaultFieldBox(kind, [100, 700], rotation)).toEqual(rect);
});
