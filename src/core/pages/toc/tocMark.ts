// By their mark the pages of a table of contents are found again, also after the document was saved and reopened.
import { parseJson } from '../../../shared/json';
import { setEntry, textAt } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { type SilencedText, silencedTitle } from '../../redaction/silenceTitles';
import { TOC_KEY } from '../../structure/ownKeys';
import { readTocOptions, type TocOptions } from './tocOptions';

export const markTocPage = ({ node }: PDFPage, options: TocOptions) =>
  setEntry(node, TOC_KEY, hexText(JSON.stringify(options)));

/** The settings that the table was made with; null for any other page. */
export function tocMarker({ node }: PDFPage): TocOptions | null {
  const mark = textAt(node, TOC_KEY);
  return mark === undefined ? null : readTocOptions(parseJson(mark));
}

/** All pages of a table carry its title, which loses the words that a redaction has removed from one of them. */
export function silenceTocMarks(out: PDFDocument, words: ReadonlyMap<PDFPage, SilencedText>) {
  if (words.size === 0) return;
  const marked = out.getPages().flatMap(page => {
    const options = tocMarker(page);
    return options ? [{ page, options }] : [];
  });
  const texts = marked.flatMap(({ page }) => words.get(page) ?? []);
  if (texts.length === 0) return;
  for (const { page, options } of marked)
    markTocPage(page, { ...options, title: texts.reduce(silencedTitle, options.title) });
}

/** By the indexes of the marked pages. */
export const tocPagesOf = (doc: PDFDocument): Map<number, TocOptions> =>
  new Map(
    doc.getPages().flatMap((page, index) => {
      const options = tocMarker(page);
      return options ? [[index, options]] : [];
    }),
  );
