import { expect, test } from 'vitest';
import { expectFirstPage } from './firstPage';

const door = { address: 'http://here/door', destination: Promise.resolve(''), leadTo() {} };

test('a page that comes once another has taken its place is not the first one: its window would stay empty', async () => {
  const overtaken = expectFirstPage(door, Promise.resolve(undefined));
  expect(overtaken.meet('tab', 'about:blank')).toBe(false);
  expect(overtaken.meet('first', door.address)).toBe(false);
  expect(await overtaken.arrival()).toBeNull();

  const late = expectFirstPage(door, Promise.resolve(null));
  expect(late.meet('first', door.address)).toBe(true);
  expect(await late.arrival()).toBeNull();
  expect(late.meet('again', door.address)).toBe(false);
});
