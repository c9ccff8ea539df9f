// The rules and fills of a page that are erased, and those that stand elsewhere than in its file.

import { blackBoxesIn } from '../content/blackBoxesIn';
import type { ContentOp } from '../content/operands';
import { type KeepStream, pageContentBytes } from '../content/pageContent';
import { type EndedPath, paintingsOf, seenOfPath } from '../content/paints';
import { parseContent } from '../content/parseContent';
import { pointsOf } from '../content/pathPoints';
import { joinShapes, type PlainShape, plainShapes } from '../content/plainShapes';
import { openStates } from '../content/surplusRestores';
import { formatExact } from '../content/writeContent';
import type { MovedRules, PageRef } from '../document/pageRef';
import { clampInto, isWithin } from '../geometry/boxes';
import {
  applyLinear,
  applyMatrix,
  areaOf,
  boundsOf,
  inflate,
  invertMatrix,
  isInRect,
  type Matrix,
  type Point,
  type Rect,
} from '../geometry/geometry';
import type { PDFPage } from '../pdf/pdflib';
import { setPageContent } from '../text/rewriting/rewriteContent';
import { spliceContent } from '../text/rewriting/spliceContent';
import { moveAt } from './moveAt';
import { scan } from './scan';

type RuleChanges = Pick<PageRef, 'erasedZones' | 'movedRules'>;

/** In points: a rule on the edge of a zone belongs to it. */
const ON_EDGE = 1.5;

const hasChanges = ({ erasedZones, movedRules }: RuleChanges) => !!(erasedZones?.length || movedRules?.length);

/** By the rank of an operation, what takes its place. A path that clips is never erased, and moves along. */
export const changedRules = (page: PDFPage, changes: RuleChanges): Map<number, string> =>
  hasChanges(changes) ? changedOps(parseContent(pageContentBytes(page)), changes) : new Map();

function changedOps(ops: readonly ContentOp[], { erasedZones = [], movedRules = [] }: RuleChanges) {
  const changes = new Map<number, string>();
  const erased = erasedZones.map(zone => inflate(zone, ON_EDGE));
  // A black box in a table may go further than that.
  const moves = movedRules
    .map(move => ({ ...move, zone: inflate(move.zone, ON_EDGE) }))
    .sort((a, b) => areaOf(a.zone) - areaOf(b.zone));
  for (const { rank, path, operation } of paintingsOf(ops, undefined)) {
    if (!path) continue;
    if (path.isPainted && !path.clips && isErased(ops.slice(path.from, rank), path, erased)) {
      changes.set(rank, 'n');
      continue;
    }
    const seen = seenOfPath(path);
    const move = seen && moves.find(({ zone }) => isWithin(seen, zone));
    if (!move) {
      // A redaction may draw all its black boxes at once: each goes with its own text.
      for (const { op, rect } of blackBoxesIn(ops, path, { rank, operation }) ?? []) {
        const own = moves.find(({ zone }) => isWithin(rect, zone));
        const moved = own && movedBy(ops[op] as ContentOp, own, path.paint.space);
        if (moved) changes.set(op, moved);
      }
      continue;
    }
    for (let index = path.from; index < rank; index++) {
      const moved = movedBy(ops[index] as ContentOp, move, path.paint.space);
      if (moved) changes.set(index, moved);
    }
  }
  return changes;
}

/** Whether all that is seen of a path lies in these areas. */
function isErased(path: readonly ContentOp[], { paint: { space, clip } }: EndedPath, areas: readonly Rect[]) {
  const points = path.flatMap(operation => pointsOf(operation, space));
  const isIn = ([x, y]: Point) => {
    const [left, bottom] = clip ? clampInto([x, y, x, y], clip) : [x, y];
    return areas.some(area => isInRect([left, bottom], area));
  };
  return points.length > 0 && points.every(isIn);
}

/** What a zone takes with it once it is erased, as far as it can be drawn anew. */
export function shapesIn(page: PDFPage, zone: Rect, keep?: KeepStream): PlainShape[] {
  const { ops, resources } = scan(page, keep).content;
  const area = [inflate(zone, ON_EDGE)];
  const shapes: PlainShape[] = [];
  for (const { rank, operation, path } of paintingsOf(ops, resources)) {
    const steps = path?.isPainted && !path.clips ? ops.slice(path.from, rank) : [];
    if (path && isErased(steps, path, area))
      shapes.push(...(plainShapes(steps, path.paint.space, operation, path.paint) ?? []));
  }
  return joinShapes(shapes);
}

function movedBy({ op, args }: ContentOp, move: MovedRules, space: Matrix) {
  if (!args.length) return undefined;
  const toSpace = invertMatrix(space);
  const numbers = args.map(Number);
  const [x = 0, y = 0, width = 0, height = 0] = numbers;
  const points: Point[] =
    op === 're'
      ? [
          [x, y],
          [x + width, y + height],
        ]
      : numbers.flatMap((value, at) => (at % 2 ? [] : [[value, numbers[at + 1] ?? 0] as const]));
  const box = op === 're' ? boundsOf(points.map(point => applyMatrix(space, point))) : undefined;
  /** In the units of the path. */
  function moved(point: Point): Point {
    const [dx, dy] = applyLinear(toSpace, moveAt(applyMatrix(space, point), move, box));
    return [point[0] + dx, point[1] + dy];
  }
  const [first = [0, 0], ...others] = points.map(moved);
  const last = others.at(-1) ?? first;
  const written = op === 're' ? [...first, last[0] - first[0], last[1] - first[1]] : [first, ...others].flat();
  return written.every(Number.isFinite) ? `${written.map(formatExact).join(' ')} ${op}` : undefined;
}

/** Writes the changes of its rules into a page of which nothing else changes. */
export async function changeRules(page: PDFPage, changes: RuleChanges): Promise<void> {
  if (!hasChanges(changes)) return;
  const data = pageContentBytes(page);
  const ops = parseContent(data);
  const replaced = changedOps(ops, changes);
  if (!replaced.size) return;
  await setPageContent(page, spliceContent({ data, ops }, replaced).data, openStates(ops));
}
