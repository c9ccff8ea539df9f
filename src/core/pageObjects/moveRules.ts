import { joinBytes } from '../../shared/joinBytes';
import { drawnPaths } from '../content/drawnPaths';
import type { ContentOp } from '../content/operands';
import { pageContentBytes } from '../content/pageContent';
import { parseContent } from '../content/parseContent';
import { PathBounds } from '../content/paths';
import { formatExact } from '../content/writeContent';
import { applyLinear, inflate, invertMatrix, type Matrix, type Point, type Rect } from '../document/geometry';
import type { MovedRules } from '../document/pageRef';
import type { PDFPage } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import { isWithin } from '../redaction/drawings/boxes';
import { ON_EDGE, replaceContent } from './eraseRules';

/**
 * Draws the rules and fills of these zones elsewhere on the page, with what they are clipped by. Every operation keeps its
 * rank: by that, corrections find their text.
 */
export async function moveRules(page: PDFPage, moves: readonly MovedRules[]): Promise<void> {
  if (moves.length === 0) return;
  const zones = moves.map(({ zone, by }) => ({ zone: inflate(zone, ON_EDGE), by }));
  const content = pageContentBytes(page);
  const ops = parseContent(content);
  const parts: Uint8Array[] = [];
  let copied = 0;
  for (const { from, to, space } of drawnPaths(ops)) {
    const path = ops.slice(from, to);
    const bounds = boundsOfPath(path, space);
    const move = zones.find(({ zone }) => isWithin(bounds, zone));
    const by = move && applyLinear(invertMatrix(space), move.by);
    if (!by?.every(Number.isFinite)) continue;
    for (const operation of path) {
      const moved = movedBy(operation, by);
      if (!moved) continue;
      parts.push(content.subarray(copied, operation.start), latin1Bytes(`${moved} `));
      copied = operation.end;
    }
  }
  if (parts.length) await replaceContent(page, joinBytes([...parts, content.subarray(copied)]));
}

export function boundsOfPath(path: readonly ContentOp[], space: Matrix): Rect {
  const bounds = new PathBounds();
  for (const operation of path) bounds.add(operation, space);
  return bounds.rect;
}

function movedBy({ op, args }: ContentOp, [x, y]: Point) {
  if (!args.length) return undefined;
  // The last two numbers of a rectangle are its size.
  const moved = args.map((value, at) => Number(value) + (op === 're' && at > 1 ? 0 : at % 2 ? y : x));
  return `${moved.map(formatExact).join(' ')} ${op}`;
}
