// A font that shows nothing: it gives recognised words their place and their text (ISO 32000-1, 9.7 and 9.10.3).
import { type PDFDocument, type PDFRef, PDFString, StandardFonts } from '../../pdf/pdflib';
import { pieceWidth } from '../../pdfFonts/fontPieces';
import { toUnicode } from '../../pdfFonts/toUnicode';
import { isWinAnsi } from '../../pdfFonts/winAnsi';
import { subsetTag } from '../../systemFonts/writeFont';
import { fontWithoutOutlines } from './fontWithoutOutlines';

export interface OcrFont {
  ref: PDFRef;
  /** Of each letter, with its width in thousandths of the size. */
  code(letter: string): number;
  widthOf(code: number): number;
  /** Enters the letters that have come since the last time. */
  write(): void;
}

const MOST_CODES = 0xffff;
const ASCENT = 800;
const DESCENT = -200;

const fonts = new WeakMap<PDFDocument, OcrFont>();

/** The one of this document, however many pages it has. */
export function ocrFontOf(doc: PDFDocument): OcrFont {
  const font = fonts.get(doc) ?? createOcrFont(doc);
  fonts.set(doc, font);
  return font;
}

function createOcrFont({ context }: PDFDocument): OcrFont {
  const refs = { font: context.nextRef(), cidFont: context.nextRef(), descriptor: context.nextRef() };
  const [program, texts] = [context.nextRef(), context.nextRef()];
  // Code 0 stands for no letter.
  const codes = new Map([['', 0]]);
  const widths = [0];
  let written = 0;

  return {
    ref: refs.font,
    widthOf: code => widths[code] ?? 0,
    code(letter) {
      const known = codes.get(letter);
      if (known !== undefined || codes.size > MOST_CODES) return known ?? 0;
      codes.set(letter, codes.size);
      return widths.push(letterWidth(letter)) - 1;
    },
    write() {
      if (written === codes.size) return;
      written = codes.size;
      const cmap = toUnicode([...codes.keys()]);
      const name = `${subsetTag(cmap)}+OstrelInvisible`;
      const file = fontWithoutOutlines({ ascent: ASCENT, descent: DESCENT, widths });
      context.assign(texts, context.flateStream(cmap));
      context.assign(program, context.flateStream(file, { Length1: file.length }));
      context.assign(
        refs.descriptor,
        context.obj({
          Type: 'FontDescriptor',
          FontName: name,
          Flags: 4,
          FontBBox: [0, DESCENT, 1000, ASCENT],
          ItalicAngle: 0,
          Ascent: ASCENT,
          Descent: DESCENT,
          CapHeight: ASCENT,
          StemV: 0,
          FontFile2: program,
        }),
      );
      context.assign(
        refs.cidFont,
        context.obj({
          Type: 'Font',
          Subtype: 'CIDFontType2',
          BaseFont: name,
          CIDSystemInfo: { Registry: PDFString.of('Adobe'), Ordering: PDFString.of('Identity'), Supplement: 0 },
          CIDToGIDMap: 'Identity',
          FontDescriptor: refs.descriptor,
          W: [0, widths],
        }),
      );
      context.assign(
        refs.font,
        context.obj({
          Type: 'Font',
          Subtype: 'Type0',
          BaseFont: name,
          Encoding: 'Identity-H',
          DescendantFonts: [refs.cidFont],
          ToUnicode: texts,
        }),
      );
    },
  };
}

/** As wide as in most fonts, so that the letters of a word lie where they are seen. */
function letterWidth(letter: string) {
  const piece = isWinAnsi(letter) ? { text: letter } : { text: letter, foreign: true as const };
  return Math.round(1000 * pieceWidth(piece, StandardFonts.Helvetica, 1));
}
