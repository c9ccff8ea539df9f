/** The item with the least value; of several, the first. */
export function least<Item>(items: readonly Item[], measure: (item: Item) => number): Item | undefined {
  let [found, reached]: [Item | undefined, number] = [undefined, Infinity];
  for (const item of items) {
    const value = measure(item);
    if (value < reached) [found, reached] = [item, value];
  }
  return found;
}
