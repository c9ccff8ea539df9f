import type { ContentOp } from '../../content/operands';
import { paintsImage } from '../../content/paints';
import { unitBox } from '../../content/spaces';
import { isInRect, type Rect, shareInside } from '../../geometry/geometry';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import { followPaints } from '../../text/followPaints';
import type { PageText } from '../../text/pageText';
import { MOST_ON_A_SCAN, withinEdges } from '../../text/scans/textOnScan';
import { unreadableWords } from '../../text/unreadableWords';

const CURVES = new Set(['c', 'v', 'y']);

/** Whether a page may say more than we can read: a scan, letters that were made into drawings, a font without their meaning. */
export function isUnread(page: PDFPage, text: PageText, lines: string) {
  const { length } = lines.replace(/\s/g, '');
  const drawsCurves = () => Array.from(text.streams.values()).some(({ ops }) => ops.some(({ op }) => CURVES.has(op)));
  return (
    text.doubts.size > 0 ||
    unreadableWords(page, text).length > 0 ||
    (length <= MOST_ON_A_SCAN && picturesOn(text).length > 0) ||
    (!length && drawsCurves()) ||
    isNumberedScan(page, text)
  );
}

/** Around the pictures of a page, whole: where they were cropped, the rest is still in the file, with what it says. */
function picturesOn(text: PageText): Rect[] {
  const boxes: Rect[] = [];
  followPaints(text, ({ ops, resources }, op, { space }) => {
    if (paintsImage(ops[op] as ContentOp, resources)) boxes.push(unitBox(space));
  });
  return boxes;
}

/** Whether a page is a scan on which nothing can be read but its header and its number. */
function isNumberedScan(page: PDFPage, text: PageText) {
  const sheet = visibleBox(page);
  const inside = withinEdges(sheet);
  let letters = 0;
  for (const { glyphs } of text.runs)
    for (const { text, place } of glyphs)
      if (text.trim() && isInRect(place, inside) && ++letters > MOST_ON_A_SCAN) return false;
  return picturesOn(text).reduce((share, box) => share + shareInside(sheet, box), 0) > 0.5;
}
