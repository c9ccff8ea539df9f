import { drawnPaths } from '../content/drawnPaths';
import { type ContentOp, isNumber } from '../content/operands';
import { pageContentBytes } from '../content/pageContent';
import { parseContent } from '../content/parseContent';
import { applyMatrix, inflate, isInRect, type Point, type Rect, rectCorners } from '../document/geometry';
import { deflate } from '../pdf/deflate';
import { setEntry } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';

/** In points: a rule on the edge of a zone belongs to it. */
export const ON_EDGE = 1.5;

/** How many points follow each other in the operands. */
const POINTS: Readonly<Record<string, number>> = { m: 1, l: 1, v: 2, y: 2, c: 3 };

/** The ranks of the operations that paint the rules and fills of a page which lie in the zones. */
function rulesInZones(ops: readonly ContentOp[], zones: readonly Rect[]): number[] {
  const areas = zones.map(zone => inflate(zone, ON_EDGE));
  return Array.from(drawnPaths(ops)).flatMap(({ from, to, space, paints, clips }) => {
    if (!paints || clips) return [];
    const isIn = (point: Point) => areas.some(area => isInRect(applyMatrix(space, point), area));
    const points = ops.slice(from, to).flatMap(({ op, args }) => pointsOf(op, args.filter(isNumber)));
    return points.length && points.every(isIn) ? to : [];
  });
}

function pointsOf(op: string, numbers: readonly number[]): Point[] {
  const [x = 0, y = 0, width = 0, height = 0] = numbers;
  if (op === 're') return numbers.length < 4 ? [] : rectCorners([x, y, x + width, y + height]);
  const count = POINTS[op] ?? 0;
  if (numbers.length < 2 * count) return [];
  return Array.from({ length: count }, (_, at) => [numbers[2 * at] as number, numbers[2 * at + 1] as number]);
}

/** Ends those paths without painting them, and says how many there were. All else stays byte for byte. */
export async function eraseRules(page: PDFPage, zones: readonly Rect[]): Promise<number> {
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
  await replaceContent(page, erased);
  return rules.length;
}

export async function replaceContent({ doc, node }: PDFPage, content: Uint8Array<ArrayBuffer>) {
  const stream = doc.context.stream(await deflate(content), { Filter: 'FlateDecode' });
  setEntry(node, 'Contents', doc.context.register(stream));
}
