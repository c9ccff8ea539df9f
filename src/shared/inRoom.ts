const MOST_AT_ONCE = 8;
const MOST_PIXELS = 50_000_000;

/** Works on several at once, as far as memory goes: each takes so many pixels. */
export async function inRoom<Item, Result>(
  items: readonly Item[],
  pixelsOf: (item: Item) => number,
  work: (item: Item) => Promise<Result>,
): Promise<Result[]> {
  const running = new Set<Promise<Result>>();
  const all: Promise<Result>[] = [];
  let taken = 0;
  for (const item of items) {
    const pixels = pixelsOf(item);
    while (running.size === MOST_AT_ONCE || (running.size && taken + pixels > MOST_PIXELS)) await Promise.race(running);
    taken += pixels;
    const result = work(item).finally(() => {
      taken -= pixels;
      running.delete(result);
    });
    running.add(result);
    all.push(result);
  }
  return Promise.all(all);
}
