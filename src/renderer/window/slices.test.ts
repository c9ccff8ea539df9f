import { expect, test, vi } from 'vitest';
import { playWindow } from '../../../test/playWindow';
import { defineSlice, derive, watch } from './slices';

test('a change tells only those who read it, also through what follows from it', () => {
  const { app } = playWindow();
  const choice = defineSlice({ second: false });
  const [one, two] = [defineSlice({ value: 1 }), defineSlice({ value: 2 })];
  const chosen = derive(
    ({ get }) => [get(choice).second ? get(two) : get(one)],
    ({ value }) => value,
  );
  const read = vi.fn((value: number) => value);
  const told = vi.fn();
  watch(app, chosen, read, told);
  read.mockClear();

  app.set(two, { value: 3 });
  expect(read).not.toHaveBeenCalled();
  app.set(one, { value: 4 });
  app.set(choice, { second: true });
  app.set(one, { value: 5 });
  app.set(two, { value: 6 });
  expect(told.mock.calls.flat()).toEqual([1, 4, 3, 6]);
  expect(read).toHaveBeenCalledTimes(3);
});
