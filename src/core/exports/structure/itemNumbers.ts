import type { ElementId } from '../pages/exportPage';

/** Numbers the items of each list on its own: a list may go on over pages. */
export function itemNumbers(): (list: ElementId) => number {
  const last = new Map<ElementId, number>();
  return list => {
    const number = (last.get(list) ?? 0) + 1;
    last.set(list, number);
    return number;
  };
}
