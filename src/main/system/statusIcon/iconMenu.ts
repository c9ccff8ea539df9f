import type { MenuItem } from '../../shell/shell';

export type IconMenu = ReturnType<typeof createIconMenu>;

/** The menu of an icon, which another program shows and whose entries it names by numbers. */
export function createIconMenu() {
  let items: readonly MenuItem[] = [];
  let first = 1;
  return {
    /** Returns whether it reads otherwise from now on. */
    change(next: readonly MenuItem[]) {
      const isOther = JSON.stringify(next) !== JSON.stringify(items);
      // Whoever still sees the former menu must not run an entry that he has not read.
      if (isOther) first += items.length;
      items = next;
      return isOther;
    },
    entries: () =>
      items.map((item, index) => ({
        id: first + index,
        ...(item === 'separator'
          ? { label: '', enabled: false }
          : { label: item.label, enabled: item.enabled ?? true }),
      })),
    run(id: number) {
      const item = items[id - first];
      if (item && item !== 'separator' && item.enabled !== false) item.run();
    },
  };
}
