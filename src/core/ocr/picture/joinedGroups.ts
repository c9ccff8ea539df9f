import { groupBy } from '../../../shared/groupBy';

/** Numbers from 0 on, of which any two can be joined. */
export function createGroups(count: number) {
  const parents = Array.from({ length: count }, (_, member) => member);
  function rootOf(member: number) {
    let root = member;
    while (parents[root] !== root) root = parents[root] = parents[parents[root] as number] as number;
    return root;
  }
  return {
    join(one: number, other: number) {
      parents[rootOf(one)] = rootOf(other);
    },
    /** By their first members. */
    all: () => [...groupBy(parents.keys(), rootOf).values()],
  };
}
