// A path from its first operation to the one that paints it.
import { type ContentOp, isNumber } from '../../content/operands';
import { CONSTRUCTING, PAINTING } from '../../content/paths';
import { applyMatrix, invertMatrix, type Matrix, type Point, type Rect, vectorBetween } from '../../geometry/geometry';
import { latin1 } from '../../pdf/strings';
import { boxOfPath, cutLine, cutOutline, type Segment, type Subpath } from './cutPath';

/** Points: what only touches a zone is cut by no more. */
export interface PathSpace {
  data: Uint8Array;
  /** To page space. */
  ctm: Matrix;
  zones: readonly Rect[];
  /** Of its line, on the page. */
  lineWidth: number;
}

interface Drawn extends Subpath {
  /** As it is written, while it is whole. */
  text?: string;
}

/**
 * The operations that draw the path without what lies in the zones: an area keeps its shape outside them, and a line
 * gets a gap. Nothing when there is no difference; `ops` end with the painting one.
 */
export function paintOutside(ops: readonly ContentOp[], space: PathSpace): string | undefined {
  const { fill, strokes, closes } = PAINTING.get(ops.at(-1)?.op ?? '') ?? {};
  const clip = ops.find(({ op }) => op === 'W' || op === 'W*')?.op;
  const subpaths = readPath(ops, space, closes);

  const areas = fill || clip ? cutAll(subpaths, space, (path, zone) => cutOutline(path, zone) ?? []) : subpaths;
  const lines = strokes ? cutAll(subpaths, space, (path, zone) => cutLine(path, zone, space.lineWidth)) : subpaths;
  if (areas === subpaths && lines === subpaths) return undefined;

  const painted: string[] = [];
  if (fill && areas.length) painted.push(writePath(areas, space), fill);
  if (strokes && lines.length) painted.push(writePath(lines, space), 'S');
  if (clip) painted.push(areas.length ? writePath(areas, space) : NOWHERE, clip, 'n');
  return painted.join(' ');
}

/** What is drawn after this clipping path is seen nowhere. */
const NOWHERE = '0 0 0 0 re';
export const CLIP_ALL = `${NOWHERE} W n`;

function cutAll(
  subpaths: readonly Drawn[],
  { zones }: PathSpace,
  cut: (path: Subpath, zone: Rect) => Subpath | readonly Subpath[],
): readonly Drawn[] {
  const left = zones.reduce<readonly Drawn[]>((paths, zone) => paths.flatMap(path => cut(path, zone)), subpaths);
  return left.length === subpaths.length && left.every((path, index) => path === subpaths[index]) ? subpaths : left;
}

function readPath(ops: readonly ContentOp[], { data, ctm }: PathSpace, closesLast = false): readonly Drawn[] {
  const paths: { start: Point; segments: Segment[]; closed: boolean; text: string }[] = [];
  let from: Point = [0, 0];
  let pen: Point = [0, 0];

  for (const operation of ops) {
    const { op, args } = operation;
    const numbers = args.filter(isNumber);
    const text = ` ${latin1(data.subarray(operation.start, operation.end))}`;
    const point = (at: number): Point => [numbers[at] ?? 0, numbers[at + 1] ?? 0];
    const onPage = (at: number) => applyMatrix(ctm, point(at));

    if (op === 'm' || op === 're') {
      from = point(0);
      pen = from;
      const [[x, y], [width, height]] = [from, point(2)];
      const corners: Point[] =
        op === 'm'
          ? []
          : [
              [x + width, y],
              [x + width, y + height],
              [x, y + height],
            ];
      const segments = corners.map(corner => [applyMatrix(ctm, corner)] as const);
      paths.push({ start: onPage(0), segments, closed: op === 're', text });
      continue;
    }
    const last = paths.at(-1);
    if (!last || !CONSTRUCTING.has(op) || op.startsWith('W')) continue;
    if (op === 'h') {
      if (!last.closed) last.text += text;
      last.closed = true;
      pen = from;
      continue;
    }
    // After a closed one, the next begins where that did.
    const isNew = last.closed;
    const path = isNew
      ? { start: applyMatrix(ctm, from), segments: [], closed: false, text: ` ${written(from)} m` }
      : last;
    if (isNew) paths.push(path);
    path.text += text;
    if (op === 'l') path.segments.push([onPage(0)]);
    else if (op === 'c') path.segments.push([onPage(0), onPage(2), onPage(4)]);
    else if (op === 'v') path.segments.push([applyMatrix(ctm, pen), onPage(0), onPage(2)]);
    else path.segments.push([onPage(0), onPage(2), onPage(2)]);
    pen = point(numbers.length - 2);
  }
  const last = paths.at(-1);
  if (closesLast && last && !last.closed) Object.assign(last, { closed: true, text: `${last.text} h` });
  return paths;
}

function writePath(paths: readonly Drawn[], { ctm }: PathSpace): string {
  const inverse = invertMatrix(ctm);
  const scale = Math.hypot(...ctm.slice(0, 4));
  const digits = Math.min(10, Math.max(4, Math.ceil(4 + Math.log10(scale))));
  const write = (...points: readonly Point[]) => points.map(point => written(point, digits)).join(' ');
  const isUpright = (ctm[1] === 0 && ctm[2] === 0) || (ctm[0] === 0 && ctm[3] === 0);
  return paths
    .map(path => {
      if (path.text) return path.text;
      const start = applyMatrix(inverse, path.start);
      const segments = path.segments.map(segment => segment.map(point => applyMatrix(inverse, point)));
      if (isUpright && path.closed && boxOfPath(path))
        return `${write(...boxOperands([start, ...segments.flat()]))} re`;
      const lines = segments.map(points => `${write(...points)} ${points.length === 1 ? 'l' : 'c'}`);
      return `${write(start)} m ${lines.join(' ')}${path.closed ? ' h' : ''}`;
    })
    .join(' ');
}

/** Many readers draw boxes to whole pixels, if they are told so. It turns as its corners do, or it might fill a hole. */
function boxOperands(corners: readonly Point[]): [Point, Point] {
  const [a, b, c, d] = corners as [Point, Point, Point, Point];
  const isLevelFirst = Math.abs(a[0] - b[0]) > Math.abs(a[1] - b[1]);
  return isLevelFirst ? [a, vectorBetween(a, c)] : [b, vectorBetween(b, d)];
}

const written = ([x, y]: Point, digits = 6) => `${x.toFixed(digits)} ${y.toFixed(digits)}`;
