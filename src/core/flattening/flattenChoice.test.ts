import { expect, test } from 'vitest';
import { DEFAULT_FLATTEN, parseFlattenChoice } from './flattenChoice';

test.each([
  [null, {}],
  ['{"comments":', {}],
  ['0', {}],
  ['{"comments":["stamps","drawings","notes"],"layers":true}', { comments: ['stamps', 'notes'], layers: true }],
  ['{"comments":[],"fields":"non"}', { comments: [] }],
  ['{"comments":"notes","fields":false}', { fields: false }],
])('%s is stored', (raw, expected) => {
  expect(parseFlattenChoice(raw)).toEqual({ ...DEFAULT_FLATTEN, ...expected });
});
