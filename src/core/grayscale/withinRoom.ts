/** Does several things at once, each as soon as there is room for it. One alone may be larger than that. */
export async function withinRoom<Item>(
  items: Iterable<Item>,
  room: number,
  sizeOf: (item: Item) => number,
  work: (item: Item) => Promise<unknown>,
) {
  const running = new Set<Promise<unknown>>();
  let taken = 0;
  for (const item of items) {
    const size = sizeOf(item);
    while (running.size && taken + size > room) await Promise.race(running);
    taken += size;
    const run: Promise<unknown> = work(item).finally(() => {
      taken -= size;
      running.delete(run);
    });
    running.add(run);
  }
  await Promise.all(running);
}
