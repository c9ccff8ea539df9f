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
  '\uf0a3': '☐',
  '\uf0a8': '☐',
  '\uf0fc': '✓',
  '\uf0fd': '☒',
  '\uf0fe': '☒',
};

/** Nobody knows what \ufffd stands for: nothing is better than a box for each. */
const readable = (text: string) =>
  text.replace(/\ufffd+/g, '').replace(/[\uf000-\uf0ff]/g, sign => SIGNS[sign] ?? sign);

export function readableSigns<Segment extends DocxSegment>(segment: Segment): Segment {
  if (!/[\uf000-\uf0ff\ufffd]/.test(segment.text)) return segment;
  const pieces = segment.pieces?.map(piece => {
    const text = readable(piece.text);
    // The font had no such letters.
    const isSign = /[\uf000-\uf0ff]/.test(piece.text) && text !== piece.text;
    return { ...piece, text, ...(isSign && { font: 'Segoe UI Symbol' }) };
  });
  return { ...segment, text: readable(segment.text), ...(pieces && { pieces }) };
}
