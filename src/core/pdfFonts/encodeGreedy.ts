/** The first code of each text that is not empty. */
export function reverseMap(texts: Iterable<readonly [code: number, text: string]>): Map<string, number> {
  const reverse = new Map<string, number>();
  for (const [code, text] of texts) if (text && !reverse.has(text)) reverse.set(text, code);
  return reverse;
}

/** The codes that show a text, or null when one is missing. A ligature serves only for a letter that has no code. */
export function encodeGreedy(text: string, reverse: ReadonlyMap<string, number>): number[] | null {
  const characters = Array.from(text);
  const codes: number[] = [];
  for (let at = 0; at < characters.length; ) {
    const group = [3, 2, 1]
      .map(length => characters.slice(at, at + length))
      .find(group => reverse.has(group.join('')) && (group.length === 1 || !group.every(one => reverse.has(one))));
    if (!group) return null;
    codes.push(reverse.get(group.join('')) as number);
    at += group.length;
  }
  return codes;
}
