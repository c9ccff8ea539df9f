import { expect, test } from 'vitest';
import { cssFamily } from './cssFamily';

test.each([
  ['times', '"Times New Roman", Times, serif'],
  ['Gill "Sans"\\', '"Gill Sans", Helvetica, Arial, sans-serif'],
  ['constructor', '"constructor", Helvetica, Arial, sans-serif'],
])('%s is shown with %s', (family, list) => {
  expect(cssFamily(family)).toBe(list);
});
