import type { ContentOp } from '../../content/operands';
import { type EndedPath, seenOfPath } from '../../content/paints';
import { drawnPath } from '../../exports/pages/drawnMarks';
import type { DrawnPath } from '../../exports/pages/graphicRegions';
import { hexColor } from '../../exports/pages/windowsLook';
import type { Rect } from '../../geometry/geometry';
import { colorsOnPaper, linesOf, MOST_LINES, PathShape } from '../../tables/drawnLines';

/** Longer paths part no cells. */
const MOST_OPERATIONS = 4 * MOST_LINES;

/** What a page draws of paths, gathered while its content is walked through. */
export class DrawnShapes {
  /** What may part the cells of a table. */
  readonly lines: Rect[] = [];
  /** What drawings are made of, up to `MOST_LINES`. */
  readonly paths: DrawnPath[] = [];

  constructor(private readonly pageArea: number) {}

  /** `ops` are those of the content, and `end` is the rank of the one that ends the path. */
  add(path: EndedPath, ops: readonly ContentOp[], end: number) {
    if (!path.isPainted || this.lines.length >= MOST_LINES || end - path.from > MOST_OPERATIONS) return;
    const { fill, stroke } = colorsOnPaper(path, (ops[end] as ContentOp).op);
    if (!fill && !stroke) return;
    const shape = new PathShape(ops.slice(path.from, end), path.paint.space);
    this.lines.push(...linesOf(path, shape, !!stroke));
    if (this.paths.length >= MOST_LINES) return;
    const rect = path.paint.isMasked && !path.paint.group?.isMasked ? undefined : seenOfPath(path);
    const [filled, stroked] = [fill && hexColor(fill), stroke && hexColor(stroke)];
    if (rect) this.paths.push(...drawnPath(path, rect, shape, { filled, stroked, pageArea: this.pageArea }));
  }
}
