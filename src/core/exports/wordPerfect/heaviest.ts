/** The key with the most weight in all; of several, the one that comes first in order. */
export function heaviest<Key extends string | number>(
  entries: readonly (readonly [key: Key, weight: number])[],
): Key | undefined {
  const weights = new Map<Key, number>();
  for (const [key, weight] of entries) weights.set(key, (weights.get(key) ?? 0) + weight);
  let found: Key | undefined;
  for (const [key, weight] of weights) {
    const most = found === undefined ? 0 : (weights.get(found) ?? 0);
    if (weight > most || (weight === most && found !== undefined && key < found)) found = key;
  }
  return found;
}
