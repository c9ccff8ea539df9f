import { isNumber } from '../../../content/operands';
import { parseContent } from '../../../content/parseContent';
import { asStream, dictAt, entriesOf } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { readableBytes } from '../../../pdf/streams/streamBytes';
import type { GlyphProgram } from './glyphProgram';

/** How much of a letter holds its first operator, which tells the width. */
const BEGINNING = 200;

/** The letters that a Type 3 font draws by itself. Its widths are in its own units. */
export function type3Program(font: PDFDict): GlyphProgram {
  const letters = entriesOf(dictAt(font, 'CharProcs'));
  const order = ['.notdef', ...letters.map(([name]) => name)];
  return {
    glyphCount: order.length,
    widthOf(glyph) {
      const letter = readableBytes(asStream(letters[glyph - 1]?.[1]));
      const [first] = letter ? parseContent(letter.subarray(0, BEGINNING)) : [];
      const width = first && /^d[01]$/.test(first.op) ? first.args[0] : undefined;
      return isNumber(width) ? width : undefined;
    },
    isBlank: glyph => !letters[glyph - 1],
    glyphNamed(name) {
      const glyph = order.indexOf(name, 1);
      return glyph > 0 ? glyph : undefined;
    },
    glyphOfCid: () => undefined,
    names: order.slice(1),
    cids: [],
  };
}
