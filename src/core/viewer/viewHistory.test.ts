import { expect, test } from 'vitest';
import { createViewHistory, type Spot } from './viewHistory';

const spot = (index: number, y = 0, x = 0): Spot => ({ index, point: [x, y] });

function backwards(spots: Spot[], pageCount = 99) {
  const history = createViewHistory();
  for (const left of spots) history.record(left);
  return spots.map(() => history.step('back', undefined, pageCount));
}

test('close views of one page are one, also on a page that lies on its side', () => {
  const spots = [spot(0), spot(0, 40), spot(0, 41), spot(0, 41, 300)];
  expect(backwards(spots)).toEqual([spots[3], spots[2], spots[0], undefined]);
});

test('the oldest of more than fifty is dropped, and one of a page that is gone is passed over once', () => {
  const many = backwards(Array.from({ length: 51 }, (_, index) => spot(index)));
  expect(many.slice(-2)).toEqual([spot(1), undefined]);
  expect(backwards([spot(1), spot(7)], 5)).toEqual([undefined, spot(1)]);
});

test('forward returns, until another move is made', () => {
  const history = createViewHistory();
  history.record(spot(1));
  history.step('back', spot(2), 9);
  expect(history.step('forward', spot(1), 9)).toEqual(spot(2));
  history.step('back', spot(2), 9);
  history.record(spot(1));
  expect(history.step('forward', spot(3), 9)).toBeUndefined();
});
