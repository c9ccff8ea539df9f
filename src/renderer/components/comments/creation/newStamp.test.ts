import { expect, test } from 'vitest';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Rect } from '../../../../core/geometry/geometry';
import { newStamp } from './newStamp';

test('a stamp with a long line lies whole on its page, wherever that is clicked', () => {
  const { app } = playDocuments([]);
  const label = 'TRADUCTION CERTIFIÉE CONFORME – NE VARIETUR N° 2027-0147 – ŁUKASZ ŻÓŁĆ';
  const page: Rect = [0, 0, 210, 297];
  const { rect } = newStamp(app, 'perso-1', [{ id: 'perso-1', label, color: [0, 0, 1], dynamic: false }])(
    [200, 150],
    0,
    page,
  );
  const [left, , right] = rect;
  expect(left).toBeGreaterThanOrEqual(0);
  expect(right).toBeLessThanOrEqual(210);
  expect(right - left).toBeGreaterThan(150);
});
