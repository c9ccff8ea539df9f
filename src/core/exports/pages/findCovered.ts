import { rectangleOf } from '../../content/clipFrame';
import { isOpaqueImage, paintingsOf, seenOf } from '../../content/paints';
import { PAINTING } from '../../content/paths';
import { unitBox } from '../../content/spaces';
import { isInRect, moveAlong, type Rect } from '../../geometry/geometry';
import { lettersUnderBoxes } from '../../pageObjects/lettersUnderBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import type { PageText, TextFragment } from '../../text/pageText';

interface Cover {
  /** The rank of the operation that paints it. */
  op: number;
  rect: Rect;
}

/** Of a cover, in points: rules are none. */
const MIN_SIDE = 3;

/**
 * Tells which text the page paints over: that under a scan, or under the white or black box with which somebody has
 * hidden it. Text boxes of slides and Word files lie on top.
 */
export function findCovered(text: PageText, page: PDFPage): (run: TextFragment) => boolean {
  // Boxes also lie in forms, and among the comments.
  const hidden = lettersUnderBoxes(text, page);
  const covers = coversOf(text).filter(({ rect: [x1, y1, x2, y2] }) => Math.min(x2 - x1, y2 - y1) >= MIN_SIDE);
  return ({ stream, op, glyphs, style: { u, n, fs } }) => {
    if (glyphs.some(glyph => hidden.has(glyph))) return true;
    // What a form draws has its place among the page's own operations.
    const place = Number(/@(\d+)/.exec(stream)?.[1] ?? op);
    const later = covers.filter(cover => cover.op > place);
    return (
      later.length > 0 &&
      glyphs.some(glyph => {
        const middle = moveAlong(moveAlong(glyph.place, u, glyph.width / 2), n, fs / 4);
        return later.some(({ rect }) => isInRect(middle, rect));
      })
    );
  };
}

function coversOf({ ops, streams }: PageText): Cover[] {
  const covers: Cover[] = [];
  for (const { rank, operation, paint, path, drawn } of paintingsOf(ops, streams.get('')?.resources)) {
    const isFilled = path && PAINTING.get(operation.op)?.fill;
    const box = isFilled
      ? rectangleOf(ops.slice(path.from, rank), paint.space)
      : isOpaqueImage(drawn?.dict)
        ? unitBox(paint.space)
        : undefined;
    const rect = box && seenOf(box, paint);
    if (rect) covers.push({ op: rank, rect });
  }
  return covers;
}
