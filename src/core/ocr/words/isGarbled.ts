/** Controls, private use, the replacement character, and boxes. */
const UNUSABLE = /[\p{Cc}\ue000-\uf8ff\ufffd\u25a0-\u25ff]/u;

/** Dots that lead to a number, and lines to write on: they tell nothing of a font. */
const LEADERS = /([.…·_*=–—-])(?:\s*\1){2,}/g;

/** Text of a font that does not tell what its glyphs mean. */
export function isGarbled(text: string): boolean {
  const characters = Array.from(text.replace(LEADERS, '').replace(/\s/g, ''));
  if (characters.length < 3) return false;
  const share = (kind: RegExp) => characters.filter(character => kind.test(character)).length / characters.length;
  return share(UNUSABLE) > 1 / 3 || (characters.length >= 12 && share(/[\p{L}\p{N}]/u) < 0.15);
}

/** Whether a line that is to be searched is garbled: one that has a word isn't, which is told fast. */
export const isRubbish = (text: string) => !/\p{L}{3}/u.test(text) && isGarbled(text);
