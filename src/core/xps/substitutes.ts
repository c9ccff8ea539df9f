/*
 * Draws texts in substitute fonts, in two phases that share one list. While pages are drawn,
 * form() notes a text and hands out a reference; afterwards write() has to run, which chooses
 * fonts for the whole list and puts a form under those references. Until then they point to
 * nothing.
 */
import { type PDFDocument, PDFRawStream, type PDFRef, StandardFonts } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import { drawnText, fontPieces, pieceWidth } from '../pdfFonts/fontPieces';
import { drawPiece, fontsIn } from '../systemFonts/drawPiece';
import { createFontsFor } from '../systemFonts/fontsFor';
import { foreignLetters } from '../systemFonts/foreignLetters';
import { letterFonts } from '../systemFonts/systemFonts';

const STYLE = { family: 'helvetica', bold: false, italic: false } as const;

/** Texts whose own font is missing or damaged. Which fonts they need is only known when all pages have been drawn. */
export function createSubstitutes({ context }: PDFDocument) {
  const texts: { ref: PDFRef; text: string; size: number }[] = [];
  return {
    /** A form with the text, from the origin to the right. */
    form(text: string, size: number): PDFRef {
      const ref = context.nextRef();
      texts.push({ ref, text: drawnText(text).replaceAll('\n', ' '), size });
      return ref;
    },
    async write(doc: PDFDocument) {
      if (!texts.length) return;
      const fonts = await letterFonts(foreignLetters(texts.map(({ text }) => ({ text, font: STYLE }))));
      const fontsFor = await createFontsFor(doc, fonts);
      for (const { ref, text, size } of texts) {
        const resources = context.obj({});
        const textFonts = fontsIn(resources, fontsFor);
        let end = 0;
        const operators = fontPieces(text).flatMap(piece => {
          // Pieces follow one another: widths of 30 and 12 start at 0 and 30 and leave end at 42.
          const [start, width] = [end, pieceWidth(piece, StandardFonts.Helvetica, size)];
          end += width;
          return drawPiece({ ...piece, at: [start, 0], width, size, font: STYLE }, textFonts);
        });
        // A form is clipped to its BBox, so there is room of one size around the text: size 10 and
        // end 42 give [-10, -10, 52, 20].
        const BBox = [-size, -size, end + size, 2 * size];
        const dict = context.obj({ Type: 'XObject', Subtype: 'Form', BBox, Resources: resources });
        context.assign(ref, PDFRawStream.of(dict, latin1Bytes(operators.join('\n'))));
      }
    },
  };
}
