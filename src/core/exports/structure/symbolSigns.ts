import { plainSigns } from '../../pdfFonts/plainSigns';
import type { DocxSegment } from '../pages/exportPage';

/** Nobody knows what \ufffd stands for: nothing is better than a box for each. */
const readable = (text: string) => plainSigns(text.replace(/\ufffd+/g, ''));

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
