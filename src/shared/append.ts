/** As `list.push(...more)`, which fails above some ten thousand: each is an argument, and takes room on the stack. */
export function append<Item>(list: Item[], more: Iterable<Item>): void {
  for (const item of more) list.push(item);
}
