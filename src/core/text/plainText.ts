// The text of a page to be searched or kept: that of recognised scans too, which is drawn unseen.
import type { PDFPage } from '../pdf/pdflib';
import { isVisible } from './fragmentStyle';
import { buildLines } from './lines/buildLines';
import { FROM_RIGHT } from './lines/fromRight';
import type { PageText, TextCell } from './pageText';
import { salvagePageText } from './readPageText';

/** The lines of a page as they follow in the content. A word that is broken at the end of one is still in two parts. */
export const plainLines = (page: PDFPage) => linesOfText(salvagePageText(page));

export function linesOfText({ runs, allRuns }: PageText): string[] {
  const unseen = allRuns.filter(run => !isVisible(run.style));
  return [...buildLines(runs), ...buildLines(unseen)].map(({ cells }) => asRead(cells));
}

/** Pages show Hebrew and Arabic as they are seen, from the left: the letters of each word come back in their order. */
export const asRead = (cells: readonly TextCell[]) =>
  inReadingOrder(cells)
    .map(cell => cell.text)
    .join('');

/** Parts of a line, which are given from the left. */
export function inReadingOrder<Part extends { text: string }>(parts: readonly Part[]): readonly Part[] {
  if (!parts.some(({ text }) => FROM_RIGHT.test(text))) return parts;
  const sides = parts.map(({ text }) => (FROM_RIGHT.test(text) ? 'right' : /[\p{L}\p{N}]/u.test(text) ? 'left' : ''));
  const count = (side: string) => parts.reduce((sum, { text }, at) => sum + (sides[at] === side ? text.length : 0), 0);
  if (count('left') > count('right')) return turn(parts, sides, 'right');
  return turn(parts.toReversed(), sides.reverse(), 'left');
}

/** Turns round what is read from that side, with the signs between. */
function turn<Part>(parts: readonly Part[], sides: readonly string[], side: 'left' | 'right') {
  const turned = [...parts];
  for (let start = 0; start < sides.length; start++) {
    if (sides[start] !== side) continue;
    let end = start + 1;
    for (let at = end; sides[at] === side || sides[at] === ''; at++) if (sides[at]) end = at + 1;
    turned.splice(start, end - start, ...parts.slice(start, end).reverse());
    start = end;
  }
  return turned;
}
