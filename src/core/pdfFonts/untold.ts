/** What a font that doesn't tell a letter says instead: nothing, a control, private use, or the replacement character. */
export function isUntold(text: string): boolean {
  // Asked for every letter, most of which are these.
  if (text >= ' ' && text < '\x7f' && text.length === 1) return false;
  return !text || (/[\p{Cc}\ue000-\uf8ff\ufffd]/u.test(text) && text.trim() !== '');
}

/**
 * Whether a list gives nothing for the first glyph, which stands for all that a font lacks. Without a width, it is no space:
 * some programs write such a code before each letter.
 */
export const isLacking = (glyph: number, text: string, width: number) => glyph === 0 && text === '\0' && width > 0;
