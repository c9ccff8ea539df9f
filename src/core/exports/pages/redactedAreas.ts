// Where a page has been redacted, as far as its own content shows that: by boxes painted over what stood there.
import { blackBoxesIn, DARKEST, MOST_BOXES } from '../../content/blackBoxesIn';
import { fillOf } from '../../content/fill';
import { type ContentOp, isNumber } from '../../content/operands';
import { type Painting, paintingsOf } from '../../content/paints';
import { type Matrix, type Rect, transformRect } from '../../geometry/geometry';
import type { PageText, TextFill } from '../../text/pageText';

export interface RedactedArea {
  rect: Rect;
  fill: TextFill;
  /** Of the operation that paints it. */
  rank: number;
  /** Nothing but others like it, and what is written on them, comes after it: it can't be a ground. */
  isLast: boolean;
  /** Painted as our redactions are. Others may also be parts of a drawing. */
  isCover: boolean;
}

type Box = Omit<RedactedArea, 'isLast'> & { isBlack: boolean };

/** The sum of red, green and blue: on white paper, nobody would see a lighter box. */
const LIGHTEST = 2.7;

/** `view` is what is seen of the page. */
export function redactedAreas({ streams, runs }: PageText, view: Rect): RedactedArea[] {
  const content = streams.get('');
  if (!content) return [];
  const { ops, resources } = content;
  const boxes: Box[] = [];
  let lastOther = -1;
  for (const painting of paintingsOf(ops, resources)) {
    const { path, rank, drawn, paint } = painting;
    const found = path && blackBoxesIn(ops, path, painting, Infinity);
    const fill = found?.length ? fillOf(paint.fill, false) : undefined;
    const isBlack = !!fill && lightOf(fill) <= DARKEST;
    const isCover = !!path && isLikeCover(ops, path, painting);
    if (found && fill && (isBlack || isCover))
      for (const { rect } of found) boxes.push({ rect, fill, rank, isBlack, isCover });
    // What is added to a page later, such as its number, is a form.
    else if (path ? path.isPainted : !drawn) lastOther = rank;
  }
  if (!boxes.length || boxes.length > MOST_BOXES) return [];

  for (const { stream, op } of runs) {
    if (stream || op < lastOther) continue;
    const frame = frameOfCode(ops, op);
    if (!frame || !boxes.some(({ rect }) => isSame(rect, frame))) lastOther = op;
  }
  return boxes.flatMap(({ isBlack, ...box }) => {
    const isLast = box.rank > lastOther;
    return (isLast || isBlack) && lightOf(box.fill) < LIGHTEST && !isAtCorner(box.rect, view) ? { ...box, isLast } : [];
  });
}

/** Whether a box fills a corner of the page, as coloured margins do, but not all of it. */
function isAtCorner([x1, y1, x2, y2]: Rect, [left, bottom, right, top]: Rect) {
  const [beside, above] = [
    [x1 < left + 1, x2 > right - 1],
    [y1 < bottom + 1, y2 > top - 1],
  ];
  return beside.includes(true) && above.includes(true) && [...beside, ...above].includes(false);
}

const lightOf = ({ rgb: [red, green, blue] }: TextFill) => red + green + blue;

/** Whether a path is painted as `coverFillOperators` writes it: in other colours than black, grounds are the rule. */
const isLikeCover = (ops: readonly ContentOp[], { from }: { from: number }, { rank }: Painting) =>
  [ops[from - 2], ops[from - 1], ops[rank], ops[rank + 1]].map(step => step?.op).join(' ') === 'q rg f Q';

/** A text that clips to its cover, as `coverTextOperators` writes it: the place of that. */
function frameOfCode(ops: readonly ContentOp[], op: number): Rect | undefined {
  let from = op;
  while (from > 0 && ops[from]?.op !== 'q') from--;
  const [move, box, ...clip] = ops.slice(from + 1, from + 5);
  if (move?.op !== 'cm' || box?.op !== 're' || clip.map(step => step.op).join(' ') !== 'W n') return undefined;
  const [x = 0, y = 0, width = 0, height = 0] = box.args.filter(isNumber);
  return transformRect(move.args.filter(isNumber) as unknown as Matrix, [x, y, x + width, y + height]);
}

/** Numbers are rounded, in points. */
const isSame = (a: Rect, b: Rect) => a.every((side, at) => Math.abs(side - (b[at] as number)) < 0.1);
