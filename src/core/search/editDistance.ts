/** How many letters may differ in a word of this length. */
export const fuzzyTolerance = (length: number) => (length < 4 ? 0 : length < 8 ? 1 : 2);

/** The fewest insertions, deletions and substitutions that turn one into the other; infinite beyond `max`. */
export function editDistance(a: string, b: string, max: number): number {
  if (Math.abs(a.length - b.length) > max) return Infinity;
  const row = Array.from({ length: b.length + 1 }, (_, column) => column);
  for (let line = 1; line <= a.length; line++) {
    let [diagonal, left, least] = [line - 1, line, line];
    for (let column = 1; column <= b.length; column++) {
      const above = row[column] as number;
      left = Math.min(left + 1, above + 1, diagonal + Number(a[line - 1] !== b[column - 1]));
      row[column] = left;
      diagonal = above;
      least = Math.min(least, left);
    }
    row[0] = line;
    if (least > max) return Infinity;
  }
  const distance = row[b.length] as number;
  return distance > max ? Infinity : distance;
}
