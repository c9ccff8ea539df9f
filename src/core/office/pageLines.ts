import { plain } from '../../shared/withoutAccents';
import { dictAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { dominantStyle, isBold } from '../text/fragmentStyle';
import { buildLines } from '../text/lines/buildLines';
import { lineText } from '../text/lines/cells';
import { salvagePageText } from '../text/readPageText';

/** A line of a page, to look for headings. */
export interface PageLine {
  /** Comparable, as is all that follows. */
  text: string;
  /** How much of the text may be the number of a heading. */
  number: number;
  /** Large text has more than small text; of the same size, bold text. */
  emphasis: number;
}

/** "2.1", "C.2", "IV.", "b)", "Article 3 –", "Annexe A :" */
const NUMBER = /^\s*(?:\p{L}+\s+)?(?:(?:\p{L}\.?)?[\p{N}.]*\p{N}|(?:[IVXLC]+|\p{L})(?=[\s.):–—-]))/u;

/** Spaces, accents and capitals don't count, and neither do hyphens at the ends of lines. */
export const comparable = (text: string) => plain(text).replace(/[^\p{L}\p{N}]/gu, '');

/** The lines of each page. In a tagged file, running headers and other decoration are not among them. */
export function pageLines(doc: PDFDocument): PageLine[][] {
  const isTagged = !!dictAt(doc.catalog, 'StructTreeRoot');
  return doc.getPages().map(page => {
    const { runs } = salvagePageText(page);
    // Inside a form, tags are not read.
    const own = isTagged ? runs.filter(({ mcid, stream }) => mcid !== undefined || stream) : runs;
    return buildLines(own).map(({ cells }) => {
      const [text, style] = [lineText(cells), dominantStyle(cells)];
      const number = comparable(NUMBER.exec(text)?.[0] ?? '').length;
      return { text: comparable(text), number, emphasis: Math.round(10 * style.fs) + (isBold(style) ? 0.5 : 0) };
    });
  });
}
