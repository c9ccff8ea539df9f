/** What a font that doesn't tell a letter says instead: nothing, a control, private use, or the replacement character. */
export function isUntold(text: string): boolean {
  // Asked for every letter, most of which are these.
  if (text >= ' ' && text < '\x7f' && text.length === 1) return false;
  return !text || (/[\p{Cc}\ue000-\uf8ff\ufffd]/u.test(text) && text.trim() !== '');
}

/** Whether a list gives nothing for the first glyph, which stands for all that a font lacks. */
export const isLacking = (code: number, text: string) => code === 0 && text === '\0';
