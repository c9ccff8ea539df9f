import { expect, test } from 'vitest';
import { collectGarbage } from '../../../test/collectGarbage';
import type { AppWindow } from './appWindow';
import { createStore, defineSlice, derive, watch } from './slices';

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
