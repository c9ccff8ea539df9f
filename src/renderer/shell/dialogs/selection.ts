/** What is selected in a list, by the entries themselves: sorting and filtering keep it. */
export interface Selection<Entry> {
  readonly chosen: ReadonlySet<Entry>;
  /** Where the keyboard stands. */
  readonly current: Entry | null;
  /** Where a range starts. */
  readonly anchor: Entry | null;
}
export const NOTHING: Selection<never> = { chosen: new Set(), current: null, anchor: null };

export interface Keys {
  ctrlKey: boolean;
  shiftKey: boolean;
}

/** The selection after a click on an entry, as every file list does it. */
export function select<Entry>(
  list: readonly Entry[],
  before: Selection<Entry>,
  target: Entry,
  { ctrlKey, shiftKey }: Keys,
): Selection<Entry> {
  const anchor = before.anchor ?? target;
  if (shiftKey) {
    const [from, to] = [list.indexOf(anchor), list.indexOf(target)].sort((a, b) => a - b);
    const range = list.slice(from, (to ?? 0) + 1);
    return { chosen: new Set(ctrlKey ? [...before.chosen, ...range] : range), current: target, anchor };
  }
  if (!ctrlKey) return { chosen: new Set([target]), current: target, anchor: target };
  const chosen = new Set(before.chosen);
  if (!chosen.delete(target)) chosen.add(target);
  return { chosen, current: target, anchor: target };
}
