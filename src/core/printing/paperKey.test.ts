import { expect, test } from 'vitest';
import { paperKey } from './paperKey';
import { mm } from './sheetFormats';

test.each([
  [210, 297, 'A4'],
  [299, 212, 'A4'],
  [213.1, 297, '213 × 297 mm'],
  [431.8, 279.4, 'Tabloid'],
  [150, 100, '100 × 150 mm'],
  [320, 450, '320 × 450 mm'],
])('a sheet of %d × %d mm is %s', (width, height, key) => expect(paperKey(mm(width), mm(height))).toBe(key));
