export const BOLD = 12;
export const ITALIC = 8;
export const SCRIPTS = { super: 5, sub: 6 };
export const UNDERLINE = 14;

/** How a text differs from the size of the document: WordPerfect has five steps. */
export function sizeAttribute(size: number, base: number): number | undefined {
  const ratio = size / base;
  if (ratio >= 1.75) return 0;
  if (ratio >= 1.35) return 1;
  if (ratio >= 1.1) return 2;
  if (ratio < 0.7) return 4;
  return ratio < 0.9 ? 3 : undefined;
}

/** The bytes that switch attributes on, and those that switch them off after the text. */
export function attributes(...wanted: (number | false | '' | undefined)[]): [on: Uint8Array, off: Uint8Array] {
  const numbers = wanted.filter(attribute => typeof attribute === 'number');
  const codes = (code: number, list: number[]) => Uint8Array.from(list.flatMap(attribute => [code, attribute, code]));
  return [codes(0xc3, numbers), codes(0xc4, numbers.toReversed())];
}
