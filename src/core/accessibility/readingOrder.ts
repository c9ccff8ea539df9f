// A page's text from left to right and from top to bottom, for screen readers.

interface Run {
  /** Its last two numbers are the origin. */
  transform: readonly number[];
  height?: number;
}

/** The beginning or the end of marked content, which links text to the tags. */
export interface Marker {
  type: string;
}

const END: Marker = { type: 'endMarkedContent' };

export const isMarker = (item: Run | Marker): item is Marker => 'type' in item && !('transform' in item);

/** Its lines from the top, each from the left. `rank` is the place in the order of the file. */
export function linesFromTop<Item extends Run>(items: readonly Item[]) {
  const runs = items
    .map((item, rank) => {
      const [x = 0, y = 0] = item.transform.slice(4);
      return { item, rank, x, y, height: Math.max(Math.abs(item.height ?? 0), 1) };
    })
    .sort((a, b) => b.y - a.y || a.x - b.x);

  const lines: (typeof runs)[] = [];
  let tallest: (typeof runs)[number] | undefined;
  for (const run of runs) {
    if (!tallest || Math.abs(run.y - tallest.y) >= Math.max(run.height, tallest.height) / 2) {
      lines.push([]);
      tallest = run;
    }
    lines.at(-1)?.push(run);
    if (run.height > tallest.height) tallest = run;
  }
  return lines.map(line => line.sort((a, b) => a.x - b.x || a.rank - b.rank));
}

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
