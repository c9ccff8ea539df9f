import { blackBoxesIn } from '../content/blackBoxesIn';
import type { KeepStream } from '../content/pageContent';
import { type EndedPath, type Painting, paintingsOf, seenOfPath } from '../content/paints';
import { discOf, joinShapes, type PlainShape, plainShapes } from '../content/plainShapes';
import { isWithin } from '../geometry/boxes';
import { areaOf, inflate, intersect, type Rect, unionOf } from '../geometry/geometry';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import type { ContentText } from '../text/pageText';
import { isGrid, isRule } from './grid';
import { scan } from './scan';

/** Rules, fills and images of a page that touch each other: the grid of a table, a framed picture, an underline. */
export interface PrintedDrawing {
  rect: Rect;
  images: readonly PrintedImage[];
  /** All that it draws besides, in this order, where that is nothing but rules and plain fills. */
  shapes?: readonly PlainShape[];
  /** Where rows of a table part between which it draws nothing. */
  edges?: readonly Rect[];
  /** It is nothing but this disc. */
  disc?: PlainShape;
}

export interface PrintedImage {
  key: string;
  /** What is seen of it. */
  rect: Rect;
}

/** In points: what is no further apart belongs together. */
const TOUCHING = 1;
/** Of the page: what is larger is its background, its frame, or all that there is on it, unless it is a table. */
const [LARGEST, TALLEST] = [0.6, 0.85];
/** A map or a plan has more, and no text that flows. */
const MOST = 20_000;

/** Black boxes that belong to lines of text are none of them: `boxesInLines` has their operations. */
export function printedDrawings(page: PDFPage, keep?: KeepStream, inLines: ReadonlySet<number> = new Set()) {
  const { content, objects } = scan(page, keep);
  const [left, bottom, right, top] = visibleBox(page);
  const isPart = ([x1, y1, x2, y2]: Rect) =>
    (x2 - x1) * (y2 - y1) < LARGEST * areaOf([left, bottom, right, top]) && y2 - y1 < TALLEST * (top - bottom);
  const paths: SeenPath[] = [];
  const drawings: PrintedDrawing[] = objects.flatMap(({ kind, seen, key }) =>
    kind === 'form' || !seen ? [] : { rect: seen, images: [{ key, rect: seen }] },
  );
  for (const { rank, operation, path } of paintingsOf(content.ops, content.resources)) {
    const rect = path?.isPainted && !path.clips ? seenOfPath(path) : undefined;
    if (!path || !rect?.every(Number.isFinite)) continue;
    const boxes = blackBoxesIn(content.ops, path, { rank, operation });
    if (boxes) {
      for (const { op, rect } of boxes) {
        if (inLines.has(op)) continue;
        paths.push({ ...path, from: op, rank: op + 1, operation, box: rect, rect });
        if (isPart(rect)) drawings.push({ rect, images: [] });
      }
      continue;
    }
    paths.push({ ...path, rank, operation, rect });
    if (paths.length > MOST) return [];
    // What reaches beyond the page is a ground or a frame, however little is seen of it.
    if (isPart(path.box)) drawings.push({ rect, images: [] });
  }
  const tables = largeTables(
    paths.map(({ rect }) => rect),
    isPart,
  );
  const parts = joined([...tables, ...drawings.filter(({ rect }) => isPart(rect))]).filter(
    ({ rect }) => isPart(rect) || tables.some(table => isWithin(table.rect, rect)),
  );
  return withShapes(parts, content, paths);
}

/** Those that fill their page. */
function largeTables(paths: readonly Rect[], isPart: (rect: Rect) => boolean): PrintedDrawing[] {
  const rules = paths.filter(isRule);
  if (!rules.length || isPart(rules.reduce(unionOf))) return [];
  return joined(rules.map(rect => ({ rect, images: [] }))).filter(({ rect }) => !isPart(rect) && isGrid(rect, rules));
}

/** A path with what is seen of it. */
interface SeenPath extends EndedPath, Pick<Painting, 'rank' | 'operation'> {
  rect: Rect;
}

function withShapes(drawings: readonly PrintedDrawing[], { ops }: ContentText, paths: readonly SeenPath[]) {
  const shapes = new Map(drawings.map(drawing => [drawing, [] as PlainShape[] | undefined]));
  const discs = new Map<PrintedDrawing, PlainShape | undefined>();
  let drawing: PrintedDrawing | undefined;
  for (const { from, rank, operation, paint, rect: seen } of paths) {
    const isIn = ({ rect }: PrintedDrawing) => isWithin(seen, rect);
    // Mostly the one that had the path before.
    if (!drawing || !isIn(drawing)) drawing = drawings.find(isIn);
    const known = drawing && shapes.get(drawing);
    const path = ops.slice(from, rank);
    const drawn = known && plainShapes(path, paint.space, operation, paint);
    if (drawn) known.push(...drawn);
    else if (drawing) {
      if (String(seen) === String(drawing.rect)) discs.set(drawing, discOf(path, paint.space, operation, paint));
      shapes.set(drawing, undefined);
    }
  }
  return drawings.map(drawing => {
    const [own, disc] = [shapes.get(drawing), discs.get(drawing)];
    return own ? { ...drawing, shapes: joinShapes(own) } : disc ? { ...drawing, disc } : drawing;
  });
}

function joined(drawings: readonly PrintedDrawing[]) {
  let groups: PrintedDrawing[] = [];
  for (const drawing of drawings) {
    let group = drawing;
    // What it touches makes it larger, and then it may touch more.
    for (let before = -1; before !== groups.length; ) {
      before = groups.length;
      const around = inflate(group.rect, TOUCHING);
      const apart: PrintedDrawing[] = [];
      for (const other of groups) {
        if (!intersect(around, inflate(other.rect, 0.01))) apart.push(other);
        else group = { rect: unionOf(group.rect, other.rect), images: [...group.images, ...other.images] };
      }
      groups = apart;
    }
    groups.push(group);
  }
  return groups;
}
