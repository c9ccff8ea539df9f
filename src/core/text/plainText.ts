// The text of a page to be searched or kept: that of recognised scans too, which is drawn unseen.
import type { PDFPage } from '../pdf/pdflib';
import { buildLines } from './buildLines';
import { isVisible } from './fragmentStyle';
import { FROM_RIGHT } from './fromRight';
import type { PageText, TextCell } from './pageText';
import { salvagePageText } from './readPageText';

/** Its lines as they follow in the content. A word that is broken at the end of one is still in two parts. */
export const plainLines = (page: PDFPage) => linesOfText(salvagePageText(page));

export function linesOfText({ runs, allRuns }: PageText): string[] {
  const unseen = allRuns.filter(run => !isVisible(run.style));
  return [...buildLines(runs), ...buildLines(unseen)].map(({ cells }) => asRead(cells));
}

/** Pages show Hebrew and Arabic as they are seen, from the left: the letters of each word come back in their order. */
export function asRead(cells: readonly TextCell[]): string {
  const texts = cells.map(cell => cell.text);
  if (!texts.some(text => FROM_RIGHT.test(text))) return texts.join('');
  const sides = texts.map(text => (FROM_RIGHT.test(text) ? 'right' : /[\p{L}\p{N}]/u.test(text) ? 'left' : ''));
  const count = (side: string) => sides.filter(one => one === side).length;
  if (count('left') > count('right')) return turn(texts, sides, 'right').join('');
  return turn(texts.reverse(), sides.reverse(), 'left').join('');
}

/** Turns round what is read from that side, with the signs between. */
function turn(texts: readonly string[], sides: readonly string[], side: 'left' | 'right') {
  const turned = [...texts];
  for (let start = 0; start < sides.length; start++) {
    if (sides[start] !== side) continue;
    let end = start + 1;
    for (let at = end; sides[at] === side || sides[at] === ''; at++) if (sides[at]) end = at + 1;
    turned.splice(start, end - start, ...texts.slice(start, end).reverse());
    start = end;
  }
  return turned;
}
