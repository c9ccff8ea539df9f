/** A piece of text, as the rendering engine tells where it is. */
export interface Run {
  /** Its last two numbers are the origin. */
  transform: readonly number[];
  height?: number;
}

/** The lines of a page from the top, each from the left. `rank` is the place in the order of the file. */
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
