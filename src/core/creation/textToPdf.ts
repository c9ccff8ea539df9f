import { formatName, operator } from '../content/writeContent';
import { PAGE_FORMAT_SIZES } from '../geometry/pageFormats';
import { setEntries } from '../pdf/objects';
import { savePdf } from '../pdf/savePdf';
import { contentStream } from '../pdf/streams/deflate';
import { breakLines } from '../pdfFonts/breakLines';
import { drawnText, type FontPiece, fontPieces } from '../pdfFonts/fontPieces';
import { fromRightToLeft, isTypedFromRight } from '../pdfFonts/fromRightToLeft';
import { fontsIn } from '../systemFonts/drawPiece';
import { createFontsFor, type WrittenPart } from '../systemFonts/fontsFor';
import { foreignLetters } from '../systemFonts/foreignLetters';
import { letterFonts } from '../systemFonts/systemFonts';
import { newDocument } from './newDocument';

// In points.
const [WIDTH, HEIGHT] = PAGE_FORMAT_SIZES.A4;
const MARGIN = 56;
const SIZE = 11;
const LINE_PITCH = 14.5;
const LINES_PER_PAGE = Math.floor((HEIGHT - 2 * MARGIN) / LINE_PITCH);

const FONT = { family: 'helvetica', bold: false, italic: false } as const;

/** Plain text on A4 sheets, in Helvetica. What that lacks is written with an installed font. */
export async function textToPdf(text: string, title: string): Promise<Uint8Array> {
  const out = await newDocument(title);
  const written = drawnText(text.replace(/\r\n?/g, '\n'));
  const fontsFor = await createFontsFor(out, await letterFonts(foreignLetters([{ text: written, font: FONT }])));
  const resources = out.context.obj({});
  const Resources = out.context.register(resources);
  const { nameOf } = fontsIn(resources, fontsFor);

  const partsOf = (pieces: FontPiece[]) => pieces.flatMap(piece => fontsFor(piece, FONT));
  const widthOf = (parts: WrittenPart[]) => parts.reduce((sum, { width }) => sum + width * SIZE, 0);
  const widths = new Map<string, number>();
  function measure(word: string) {
    const width = widths.get(word) ?? widthOf(partsOf(fontPieces(word)));
    widths.set(word, width);
    return width;
  }

  function drawLine(line: string, rank: number): string[] {
    const fromRight = isTypedFromRight(line);
    const pieces = fontPieces(line);
    const parts = partsOf(fromRight ? fromRightToLeft(pieces) : pieces);
    const x = fromRight ? WIDTH - MARGIN - widthOf(parts) : MARGIN;
    const y = HEIGHT - MARGIN - SIZE - LINE_PITCH * rank;
    const shown = parts.map(
      ({ font, text }) => `${formatName(nameOf(font))} ${operator('Tf', SIZE)} ${font.encodeText(text)} Tj`,
    );
    return line ? [`BT ${operator('Td', x, y)}`, ...shown, 'ET'] : [];
  }

  const lines = breakLines(written, WIDTH - 2 * MARGIN, measure);
  for (let first = 0; first < lines.length; first += LINES_PER_PAGE) {
    const operators = lines.slice(first, first + LINES_PER_PAGE).flatMap(drawLine);
    const Contents = out.context.register(await contentStream(out.context, operators));
    setEntries(out.addPage([WIDTH, HEIGHT]).node, { Resources, Contents });
  }
  return savePdf(out);
}
