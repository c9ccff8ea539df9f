/** What a font that doesn't tell a letter says instead: nothing, a control, private use, or the replacement character. */
export function isUntold(text: string): boolean {
  // Asked for every letter, most of which are these.
  if (text >= ' ' && text < '\x7f' && text.length === 1) return false;
  return !text || (/[\p{Cc}\ue000-\uf8ff\ufffd]/u.test(text) && text.trim() !== '');
}
