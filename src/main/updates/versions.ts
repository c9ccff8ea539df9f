const numbersOf = (version: string) => (/^\d+(\.\d+)*$/.test(version) ? version.split('.').map(Number) : undefined);

/** Above 0 when the first version is the newer one; undefined when one of them is no version. "1.2" and "1.2.0" are the same. */
export function compareVersions(version: string, other: string): number | undefined {
  const [one, two] = [numbersOf(version), numbersOf(other)];
  if (!one || !two) return undefined;
  for (let at = 0; at < Math.max(one.length, two.length); at++) {
    const difference = (one[at] ?? 0) - (two[at] ?? 0);
    if (difference) return difference;
  }
  return 0;
}

export const isNewer = (version: string, other: string) => (compareVersions(version, other) ?? 0) > 0;
