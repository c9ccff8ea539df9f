import { addResource, isolateResources } from '../../content/resources';
import { formatExact, formatName, operator } from '../../content/writeContent';
import { ensureDict, itemsAt, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { contentStream } from '../../pdf/streams/deflate';
import { hex16 } from '../../pdfFonts/toUnicode';
import type { OcrWord } from '../../text/ocrWord';
import { type OcrFont, ocrFontOf } from './ocrFont';
import { type OcrLine, ocrLines } from './ocrLines';

/** Of a word or a gap, in shares of the size: boxes may touch or overlap. */
const NARROWEST = 0.05;

/**
 * Lays recognised words over their places in the page's picture. Nobody sees them, and every reader finds, selects and
 * copies them, line by line.
 */
export async function writeOcrText(out: PDFDocument, page: PDFPage, words: readonly OcrWord[]) {
  const lines = ocrLines(words);
  if (lines.length === 0) return;
  const font = ocrFontOf(out);
  const operators = lines.flatMap(line => lineOperators(line, font));
  font.write();

  isolateResources(page);
  const name = formatName(addResource(ensureDict(page.node, 'Resources'), 'Font', font.ref, 'OOcr'));
  const content = ['q BT 3 Tr', `${name} 1 Tf`, ...operators, 'ET Q'];
  const stream = out.context.register(await contentStream(out.context, content));
  // First, since what comes after the page's own content begins in the state that this leaves.
  setEntry(page.node, 'Contents', [stream, ...itemsAt(page.node, 'Contents')]);
}

/** One run of text, so that a selection follows it. Spaces fill the gaps: some readers see none in a narrow one. */
function lineOperators({ size, matrix, words }: OcrLine, font: OcrFont): string[] {
  const [a, b, c, d, e, f] = matrix;
  const operators = [`${[a * size, b * size, c * size, d * size, e, f].map(formatExact).join(' ')} Tm`];
  let pen = 0;
  /** Stretched to end there. */
  function write(text: string, end: number) {
    const codes = Array.from(text.normalize('NFC'), font.code);
    const width = codes.reduce((sum, code) => sum + font.widthOf(code), 0) / 1000;
    if (width === 0) return;
    operators.push(`${operator('Tz', (100 * (end - pen)) / (width * size))} <${codes.map(hex16).join('')}> Tj`);
    pen = end;
  }
  let height = 0;
  for (const { text, start, end, rise } of words) {
    const from = Math.max(start, pen + NARROWEST * size);
    if (pen > 0) write(' ', from);
    if (rise !== height) operators.push(operator('Ts', rise / size));
    height = rise;
    write(text, Math.max(end, from + NARROWEST * size));
  }
  return operators;
}
