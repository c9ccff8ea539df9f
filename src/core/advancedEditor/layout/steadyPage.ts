import type { PageRef } from '../../document/pageRef';

const made = new WeakMap<PageRef, { of: readonly unknown[]; result: PageRef }>();

/** What was made of a page before, as long as it is made of the same things: nobody then draws it again. */
export function steadyPage(page: PageRef, of: readonly unknown[], make: () => PageRef): PageRef {
  const known = made.get(page);
  if (known?.of.length === of.length && known.of.every((part, index) => part === of[index])) return known.result;
  const result = make();
  made.set(page, { of, result });
  return result;
}
