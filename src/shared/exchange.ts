/**
 * Plain data with some of its values exchanged, at any depth: `other` gives what stands in the place of a value. The very
 * same data when there is none. A manual has tens of thousands of destinations.
 */
export function exchange<Data>(data: Data, other: (value: unknown, key: string) => unknown): Data {
  if (typeof data !== 'object' || data === null) return data;
  let changed: Data | undefined;
  for (const key in data) {
    const value = data[key];
    const now = (other(value, key) as typeof value | undefined) ?? exchange(value, other);
    if (now === value) continue;
    changed ??= (Array.isArray(data) ? [...data] : { ...data }) as Data;
    changed[key] = now;
  }
  return changed ?? data;
}
