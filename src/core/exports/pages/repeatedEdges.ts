/** The same for lines that differ in their numbers only. */
export const edgeShape = (text: string) => text.replace(/\d+/g, '#').replace(/\s+/g, ' ').trim().toLowerCase();

/** The shapes of the first and last lines that most pages share. */
export const repeatedEdges = (pages: readonly (readonly string[])[]) => ({
  header: repeatedShape(
    pages.map(lines => lines[0]),
    pages.length,
  ),
  footer: repeatedShape(
    pages.map(lines => (lines.length > 1 ? lines.at(-1) : undefined)),
    pages.length,
  ),
});

function repeatedShape(texts: readonly (string | undefined)[], pageCount: number): string | null {
  const counts = new Map<string, number>();
  for (const text of texts) {
    const shape = edgeShape(text ?? '');
    if (shape) counts.set(shape, (counts.get(shape) ?? 0) + 1);
  }
  let most: string | null = null;
  for (const [shape, count] of counts) if (count > (counts.get(most ?? '') ?? 0)) most = shape;
  return most !== null && (counts.get(most) ?? 0) >= Math.max(2, Math.ceil(0.6 * pageCount)) ? most : null;
}
