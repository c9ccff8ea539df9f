import { rectangleOf } from '../../content/clipFrame';
import { isName } from '../../content/operands';
import { CONSTRUCTING, PAINTING } from '../../content/paths';
import { changedSpace, unitBox } from '../../content/spaces';
import { IDENTITY, isInRect, type Matrix, moveAlong, type Rect } from '../../geometry/geometry';
import { dictAt, entryAt, nameAt, streamAt } from '../../pdf/objects';
import type { PageText, TextFragment } from '../../text/pageText';

interface Cover {
  /** The rank of the operation that paints it. */
  op: number;
  rect: Rect;
}

/** In points: rules are no covers. */
const MIN_SIDE = 3;

/**
 * Tells which text the page paints over: that under a scan, or under the white or black box with which somebody has
 * hidden it. Text boxes of slides and Word files lie on top.
 */
export function findCovered(text: PageText): (run: TextFragment) => boolean {
  const covers = coversOf(text).filter(({ rect: [x1, y1, x2, y2] }) => Math.min(x2 - x1, y2 - y1) >= MIN_SIDE);
  return ({ stream, op, glyphs, style: { u, n, fs } }) => {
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
  const images = dictAt(streams.get('')?.resources, 'XObject');
  const covers: Cover[] = [];
  const saved: Matrix[] = [];
  let ctm = IDENTITY;
  let pathStart = -1;
  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    if (op === 'q') saved.push(ctm);
    else if (op === 'Q') ctm = saved.pop() ?? ctm;
    else if (op === 'cm') ctm = changedSpace(operation, ctm);
    else if (CONSTRUCTING.has(op)) {
      if (pathStart < 0) pathStart = index;
    } else if (PAINTING.has(op)) {
      const rect = PAINTING.get(op)?.fill && pathStart >= 0 && rectangleOf(ops.slice(pathStart, index), ctm);
      if (rect) covers.push({ op: index, rect });
      pathStart = -1;
    } else if (op === 'Do') {
      const name = args.at(-1);
      const drawn = isName(name) ? streamAt(images, name.v)?.dict : undefined;
      const isOpaque = drawn && !['SMask', 'Mask', 'ImageMask'].some(key => entryAt(drawn, key));
      if (isOpaque && nameAt(drawn, 'Subtype') === 'Image') covers.push({ op: index, rect: unitBox(ctm) });
    }
  }
  return covers;
}
