import { expect, test } from 'vitest';
import { turned } from './shownPoint';

// The upper left corner of the page, and a point near it, as each view shows them.
test.each([
  [0, [0, 0], [0.25, 0]],
  [90, [1, 0], [1, 0.25]],
  [180, [1, 1], [0.75, 1]],
  [270, [0, 1], [0, 0.75]],
])('a point of a page is found in a view that is turned by %i°, and from there again', (turn, corner, near) => {
  expect([turned([0, 0], turn), turned([0.25, 0], turn)]).toEqual([corner, near]);
  expect(turned(turned([0.25, 0.5], turn), -turn)).toEqual([0.25, 0.5]);
});
