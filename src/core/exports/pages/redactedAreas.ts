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
  /** Nothing but others like it, and what is written on them, comes after it: it can't be a ground or a part of a drawing. */
  isLast: boolean;
}

type Box = Omit<RedactedArea, 'isLast'> & { isBlack: boolean };

/** The sum of red, green and blue: on white paper, nobody would see a lighter box. */
const LIGHTEST = 2.7;

export function redactedAreas({ streams, runs }: PageText): RedactedArea[] {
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
    if (found && fill && (isBlack || isCover(ops, path, painting)))
      for (const { rect } of found) boxes.push({ rect, fill, rank, isBlack });
    // What is added to a page later, such as its number, is a form.
    else if (path ? path.isPainted : !drawn) lastOther = rank;
  }
  if (!boxes.length || boxes.length > MOST_BOXES) return [];

  for (const { stream, op } of runs) {
    if (stream || op < lastOther) continue;
    const frame = frameOfCode(ops, op);
    if (!frame || !boxes.some(({ rect }) => isSame(rect, frame))) lastOther = op;
  }
  return boxes.flatMap(({ rect, fill, rank, isBlack }) => {
    const isLast = rank > lastOther;
    return (isLast || isBlack) && lightOf(fill) < LIGHTEST ? [{ rect, fill, rank, isLast }] : [];
  });
}

const lightOf = ({ rgb: [red, green, blue] }: TextFill) => red + green + blue;

/** Whether a path is painted as `coverFillOperators` writes it: in other colours than black, grounds are the rule. */
const isCover = (ops: readonly ContentOp[], { from }: { from: number }, { rank }: Painting) =>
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
