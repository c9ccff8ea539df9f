import { expect, test, vi } from 'vitest';
import { collectGarbage } from '../../../test/collectGarbage';
import { playWindow } from '../../../test/playWindow';
import type { AppWindow } from './appWindow';
import { createStore, defineSlice, derive, watch } from './slices';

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

test('a value that nobody follows holds a closed file no longer, and one that is followed stays the same', async () => {
  const store = createStore(() => store as unknown as AppWindow);
  const files = defineSlice({ open: null as object | null, zoom: 1 });
  const size = derive(
    ({ get }) => [get(files).open],
    open => [!!open],
  );
  const zoom = derive(
    ({ get }) => [get(files).zoom],
    zoom => [zoom],
  );
  watch(
    store as unknown as AppWindow,
    zoom,
    value => value,
    () => {},
  );
  const followed = store.get(zoom);
  const file = (() => {
    store.set(files, { open: new Uint8Array(10) });
    store.get(size);
    return new WeakRef(store.get(files).open as object);
  })();
  store.set(files, { open: null });
  store.forgetUnfollowed();
  await collectGarbage();
  expect(file.deref()).toBeUndefined();
  expect(store.get(zoom)).toBe(followed);
});
