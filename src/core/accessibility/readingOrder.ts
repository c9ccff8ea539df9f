// A page's text from left to right and from top to bottom, for screen readers.

interface Run {
  /** Its last two numbers are the origin. */
  transform: readonly number[];
  height?: number;
}

/** The beginning or the end of marked content, which links text to the tags. */
interface Marker {
  type: string;
}

const END: Marker = { type: 'endMarkedContent' };

export const isMarker = (item: Run | Marker): item is Marker => 'type' in item && !('transform' in item);

export function sortLeftRight<Item extends Run>(items: readonly Item[]): Item[] {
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
  return lines.flatMap(line => line.sort((a, b) => a.x - b.x || a.rank - b.rank).map(run => run.item));
}

/** Each run stands again within the markers that were around it. */
export function sortLeftRightMarked<Item extends Run>(items: readonly (Item | Marker)[]): (Item | Marker)[] {
  const open: Marker[] = [];
  const around = new Map<Item, Marker[]>();
  for (const item of items) {
    if (!isMarker(item)) around.set(item, [...open]);
    else if (item.type === END.type) open.pop();
    else open.push(item);
  }
  return sortLeftRight([...around.keys()]).flatMap(run => {
    const markers = around.get(run) ?? [];
    return [...markers, run, ...markers.map(() => END)];
  });
}
