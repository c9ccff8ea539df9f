import { type ContentOp, isNumber } from '../content/operands';
import { pageContentBytes } from '../content/pageContent';
import { parseContent } from '../content/parseContent';
import { PAINTING } from '../content/paths';
import { changedSpace } from '../content/spaces';
import {
  applyMatrix,
  IDENTITY,
  inflate,
  isInRect,
  type Matrix,
  type Point,
  type Rect,
  rectCorners,
} from '../document/geometry';
import { deflate } from '../pdf/deflate';
import { setEntry } from '../pdf/objects';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';

/** In points: a rule on the edge of a zone belongs to it. */
const MARGIN = 1.5;

/** How many points follow each other in the operands. */
const POINTS: Readonly<Record<string, number>> = { m: 1, l: 1, v: 2, y: 2, c: 3 };

/** The ranks of the operations that paint the rules and fills of a page which lie in the zones. */
function rulesInZones(ops: readonly ContentOp[], zones: readonly Rect[]): number[] {
  const areas = zones.map(zone => inflate(zone, MARGIN));
  const found: number[] = [];
  const outer: Matrix[] = [];
  let space = IDENTITY;
  /** Of the path that is being made: whether all of it lies in the zones, once it has a point. */
  let isInside: boolean | undefined;
  let clips = false;

  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    const painting = PAINTING.get(op);
    if (op === 'q') outer.push(space);
    else if (op === 'Q') space = outer.pop() ?? space;
    else if (op === 'cm') space = changedSpace(operation, space);
    else if (op === 'W' || op === 'W*') clips = true;
    else if (painting) {
      if ((painting.fill || painting.strokes) && isInside && !clips) found.push(index);
      [isInside, clips] = [undefined, false];
    } else if (isInside !== false) {
      const points = pointsOf(op, args.filter(isNumber));
      const isIn = (point: Point) => areas.some(area => isInRect(applyMatrix(space, point), area));
      if (points.length) isInside = points.every(isIn);
    }
  }
  return found;
}

function pointsOf(op: string, numbers: readonly number[]): Point[] {
  const [x = 0, y = 0, width = 0, height = 0] = numbers;
  if (op === 're') return numbers.length < 4 ? [] : rectCorners([x, y, x + width, y + height]);
  const count = POINTS[op] ?? 0;
  if (numbers.length < 2 * count) return [];
  return Array.from({ length: count }, (_, at) => [numbers[2 * at] as number, numbers[2 * at + 1] as number]);
}

/** Ends those paths without painting them, and says how many there were. All else stays byte for byte. */
export async function eraseRules(out: PDFDocument, page: PDFPage, zones: readonly Rect[]): Promise<number> {
  if (zones.length === 0) return 0;
  const content = pageContentBytes(page);
  const ops = parseContent(content);
  const rules = rulesInZones(ops, zones);
  if (rules.length === 0) return 0;
  const erased = content.slice();
  for (const rule of rules) {
    const { op, end } = ops[rule] as ContentOp;
    erased.set(latin1Bytes('n'.padEnd(op.length)), end - op.length);
  }
  const stream = out.context.stream(await deflate(erased), { Filter: 'FlateDecode' });
  setEntry(page.node, 'Contents', out.context.register(stream));
  return rules.length;
}
