// The text of a page to be searched or kept: that of recognised scans too, which is drawn unseen.
import type { PDFPage } from '../pdf/pdflib';
import { isVisible } from './fragmentStyle';
import { buildLines } from './lines/buildLines';
import { readCells } from './lines/readCells';
import type { Side } from './lines/readingOrder';
import type { PageText, TextCell } from './pageText';
import { salvagePageText } from './readPageText';

/** The lines of a page as they follow in the content. A word that is broken at the end of one is still in two parts. */
export const plainLines = (page: PDFPage) => linesOfText(salvagePageText(page));

export function linesOfText({ runs, allRuns }: PageText): string[] {
  const unseen = allRuns.filter(run => !isVisible(run.style));
  return [...buildLines(runs), ...buildLines(unseen)].map(({ cells }) => asRead(cells));
}

/** Pages show Hebrew and Arabic as they are seen, from the left: the letters of each word come back in their order. */
export const asRead = (cells: readonly TextCell[], side?: Side) =>
  readCells(cells, side)
    .map(cell => cell.text)
    .join('');
