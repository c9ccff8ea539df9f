/** The key that weighs most in all; of equals, the first. */
export function heaviest<Key>(entries: Iterable<readonly [key: Key, weight: number]>): Key | undefined {
  const weights = new Map<Key, number>();
  for (const [key, weight] of entries) weights.set(key, (weights.get(key) ?? 0) + weight);
  let [found, most]: [Key | undefined, number] = [undefined, -Infinity];
  for (const [key, weight] of weights) if (weight > most) [found, most] = [key, weight];
  return found;
}
