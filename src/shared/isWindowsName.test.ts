import { expect, test } from 'vitest';
import { isWindowsName } from './isWindowsName';

test.each([
  ['Rapport 2.pdf', true],
  ['rapport:2.pdf', false],
  ['NUL.pdf', false],
  ['com¹ .v2.pdf', false],
  ['nulle part.pdf', true],
  ['fin.', false],
  ['a\nb.pdf', false],
])('Windows takes the name %j: %s', (name, possible) => expect(isWindowsName(name)).toBe(possible));
