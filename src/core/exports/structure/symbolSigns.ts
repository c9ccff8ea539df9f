import type { DocxSegment } from '../pages/exportPage';

/** Signs of Symbol and Wingdings, which stand for others, or for none, in any other font. */
const SIGNS: Readonly<Record<string, string>> = {
  '\uf0b7': '•',
  '\uf0a7': '▪',
  '\uf0d8': '➢',
  '\uf076': '❖',
  '\uf0e0': '→',
  '\uf0e8': '➔',
  '\uf06f': '☐',
  '\uf071': '☐',
  '\uf0a8': '☐',
  '\uf0fc': '✓',
  '\uf0fd': '☒',
  '\uf0fe': '☒',
};

const readable = (text: string) => text.replace(/[\uf000-\uf0ff]/g, sign => SIGNS[sign] ?? sign);

export function readableSigns<Segment extends DocxSegment>(segment: Segment): Segment {
  if (!/[\uf000-\uf0ff]/.test(segment.text)) return segment;
  const pieces = segment.pieces?.map(piece => {
    const text = readable(piece.text);
    // The font had no such letters.
    return text === piece.text ? piece : { ...piece, text, font: 'Segoe UI Symbol' };
  });
  return { ...segment, text: readable(segment.text), ...(pieces && { pieces }) };
}
