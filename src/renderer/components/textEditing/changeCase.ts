/** As French writes it. A sentence begins with the text, or after its end sign and a space. */
export function changeCase(text: string, mode: 'upper' | 'lower' | 'sentence') {
  if (mode === 'upper') return text.toLocaleUpperCase('fr');
  const lower = text.toLocaleLowerCase('fr');
  return mode === 'lower' ? lower : lower.replace(/(?:^\s*|[.!?]\s+)\p{L}/gu, begin => begin.toLocaleUpperCase('fr'));
}
