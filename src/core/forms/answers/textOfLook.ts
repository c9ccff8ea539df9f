import { asDict, dictAt, inheritedAt } from '../../pdf/objects';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { salvageFormText } from '../../text/readPageText';

/** Lines are broken anywhere, and gaps may stand for spaces. */
export const letters = (text: string) => text.normalize('NFKC').replace(/\s/g, '');

/** The letters in a picture of a widget. Undefined where one has no font: readers show nothing of it, or another sign. */
export function textOfLook(widget: PDFDict, look: PDFStream): string | undefined {
  const ofPage = asDict(inheritedAt(dictAt(widget, 'P') ?? widget, 'Resources'));
  const { runs, doubts } = salvageFormText(look, ofPage);
  if (doubts.has('font')) return undefined;
  return letters(runs.flatMap(run => run.glyphs.map(({ text }) => text || '\ufffd')).join(''));
}
