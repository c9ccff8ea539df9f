/** Controls, private use, the replacement character, and boxes. */
const UNUSABLE = /[\p{Cc}\ue000-\uf8ff\ufffd\u25a0-\u25ff]/u;

/** Text of a font that does not tell what its glyphs mean. */
export function isGarbled(text: string): boolean {
  const characters = Array.from(text.replace(/\s/g, ''));
  if (characters.length < 3) return false;
  const share = (kind: RegExp) => characters.filter(character => kind.test(character)).length / characters.length;
  return share(UNUSABLE) > 1 / 3 || (characters.length >= 12 && share(/[\p{L}\p{N}]/u) < 0.15);
}
