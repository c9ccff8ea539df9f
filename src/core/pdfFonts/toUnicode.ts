const MOST_IN_A_BLOCK = 100;

/** A code, or a UTF-16 unit, in four hexadecimal digits. */
export const hex16 = (value: number) => value.toString(16).toUpperCase().padStart(4, '0');

const utf16 = (text: string) => Array.from({ length: text.length }, (_, at) => hex16(text.charCodeAt(at))).join('');

/** The CMap that gives readers the text of each code (ISO 32000, 9.10.3). A code may have none. */
export function toUnicode(textOfCode: readonly string[], codeBytes: 1 | 2 = 2): string {
  const written = (code: number) => `<${hex16(code).slice(-2 * codeBytes)}>`;
  const entries = textOfCode.flatMap((text, code) => (text ? `${written(code)} <${utf16(text)}>` : []));
  const blocks: string[] = [];
  for (let first = 0; first < entries.length; first += MOST_IN_A_BLOCK) {
    const block = entries.slice(first, first + MOST_IN_A_BLOCK);
    blocks.push(`${block.length} beginbfchar`, ...block, 'endbfchar');
  }
  return `/CIDInit /ProcSet findresource begin
12 dict begin
begincmap
/CIDSystemInfo << /Registry (Adobe) /Ordering (UCS) /Supplement 0 >> def
/CMapName /Adobe-Identity-UCS def
/CMapType 2 def
1 begincodespacerange
${written(0)} ${written(0xffff)}
endcodespacerange
${blocks.join('\n')}
endcmap
CMapName currentdict /CMap defineresource pop
end
end`;
}

/** The CMap of a font with one byte for each code. */
export const toUnicodeCMap = (textOfCode: readonly string[]) => toUnicode(textOfCode, 1);
