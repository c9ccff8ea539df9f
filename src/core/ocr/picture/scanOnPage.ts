import { pageContentBytes } from '../../content/pageContent';
import { paintingsOf } from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { unitBox } from '../../content/spaces';
import type { Matrix, Rect } from '../../geometry/geometry';
import { asDict, inheritedAt } from '../../pdf/objects';
import { pageRotation, visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import { isEven, plainJpeg } from '../../pictures/plainJpeg';

/** The photograph that a page is. */
export interface PageScan {
  jpeg: Uint8Array<ArrayBuffer>;
  /** From its unit square, upright, to page space. */
  matrix: Matrix;
  /** By which readers turn the page. */
  rotation: number;
}

/** In bytes: the content of a scan is a line or two. */
const LONGEST_CONTENT = 1000;
/** What only places a picture: any other operation may change how it looks. */
const PLACING = ['q', 'Q', 'cm', 'Do'];
/** What the picture may lack of the page, or have too much. */
const MOST_BESIDE = 0.02;

/** The scan on a page that shows one JPEG picture and nothing else. What is drawn in any other way gives nothing. */
export function scanOnPage(page: PDFPage, seen: Rect = visibleBox(page)): PageScan | undefined {
  const content = pageContentBytes(page, undefined, () => {});
  if (content.length > LONGEST_CONTENT) return undefined;
  const ops = parseContent(content);
  if (!ops.every(({ op }) => PLACING.includes(op))) return undefined;
  const [painting, ...others] = paintingsOf(ops, asDict(inheritedAt(page.node, 'Resources')));
  const jpeg = painting?.drawn && !others.length ? plainJpeg(painting.drawn) : undefined;
  if (!painting || !jpeg) return undefined;
  const { space } = painting.paint;
  const isScan = isEven(space, jpeg) && fills(unitBox(space), seen);
  return isScan ? { jpeg: jpeg.bytes, matrix: space, rotation: pageRotation(page) } : undefined;
}

const fills = (rect: Rect, box: Rect) => {
  const most = MOST_BESIDE * Math.max(box[2] - box[0], box[3] - box[1]);
  return rect.every((side, index) => Math.abs(side - (box[index] as number)) <= most);
};
