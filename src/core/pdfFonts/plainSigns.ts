/** Signs of Symbol and Wingdings, which stand for others, or for none, in any other font. */
const SIGNS: Readonly<Record<string, string>> = {
  '\uf02d': '–',
  '\uf0b7': '•',
  '\uf0a7': '▪',
  '\uf0d8': '➢',
  '\uf076': '❖',
  '\uf0e0': '→',
  '\uf0e8': '➔',
  '\uf06f': '☐',
  '\uf071': '☐',
  '\uf0a3': '☐',
  '\uf0a8': '☐',
  '\uf0fc': '✓',
  '\uf0fd': '☒',
  '\uf0fe': '☑',
};

/** The text for other fonts, as long as before. */
export const plainSigns = (text: string) => text.replace(/[\uf000-\uf0ff]/g, sign => SIGNS[sign] ?? sign);
