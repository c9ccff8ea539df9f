// A page's text from left to right and from top to bottom, for screen readers.
import { linesFromTop, type Run } from '../text/lines/linesFromTop';

/** The beginning or the end of marked content, which links text to the tags. */
export interface Marker {
  type: string;
}

const END: Marker = { type: 'endMarkedContent' };

export const isMarker = (item: Run | Marker): item is Marker => 'type' in item && !('transform' in item);

export const sortLeftRight = <Item extends Run>(items: readonly Item[]): Item[] =>
  linesFromTop(items).flatMap(line => line.map(({ item }) => item));

export const sortLeftRightMarked = <Item extends Run>(items: readonly (Item | Marker)[]): (Item | Marker)[] =>
  withMarkers(items, sortLeftRight(items.filter((item): item is Item => !isMarker(item))));

/** Runs in another order: each stands again within the markers that were around it, or around the one it is made of. */
export function withMarkers<Item extends Run>(
  items: readonly (Item | Marker)[],
  sorted: readonly Item[],
  originalOf = (run: Item) => run,
): (Item | Marker)[] {
  const open: Marker[] = [];
  const around = new Map<Item, Marker[]>();
  for (const item of items) {
    if (!isMarker(item)) around.set(item, [...open]);
    else if (item.type === END.type) open.pop();
    else open.push(item);
  }
  return sorted.flatMap(run => {
    const markers = around.get(originalOf(run)) ?? [];
    return [...markers, run, ...markers.map(() => END)];
  });
}
