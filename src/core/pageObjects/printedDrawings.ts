import { type DrawnPath, drawnPaths } from '../content/drawnPaths';
import type { ContentOp } from '../content/operands';
import type { KeepStream } from '../content/pageContent';
import { type Paint, paintsOf } from '../content/paints';
import { isWithin } from '../geometry/boxes';
import { areaOf, inflate, intersect, type Rect, unionOf } from '../geometry/geometry';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import type { ContentText } from '../text/pageText';
import { boundsOfPath } from './changeRules';
import { joinShapes, type PlainShape, plainShapes } from './plainShapes';
import { scan } from './scan';

/** Rules, fills and images of a page that touch each other: the grid of a table, a framed picture, an underline. */
export interface PrintedDrawing {
  rect: Rect;
  /** The keys of the images in it. */
  images: readonly string[];
  /** All that it draws, in this order, where that is nothing but rules and plain fills. */
  shapes?: readonly PlainShape[];
}

/** In points: what is no further apart belongs together. */
const TOUCHING = 1;
/** Of the page: what is larger is its background, its frame, or all that there is on it. */
const [LARGEST, TALLEST] = [0.6, 0.85];
/** A map or a plan has more, and no text that flows. */
const MOST = 20_000;

export function printedDrawings(page: PDFPage, keep?: KeepStream): PrintedDrawing[] {
  const { content, objects } = scan(page, keep);
  const [left, bottom, right, top] = visibleBox(page);
  const isPart = ([x1, y1, x2, y2]: Rect) =>
    (x2 - x1) * (y2 - y1) < LARGEST * areaOf([left, bottom, right, top]) && y2 - y1 < TALLEST * (top - bottom);
  const paths: DrawnPath[] = [];
  const drawings: PrintedDrawing[] = objects.flatMap(({ kind, bbox, key }) =>
    kind === 'form' ? [] : { rect: bbox, images: [key] },
  );
  for (const path of drawnPaths(content.ops)) {
    if (!path.paints || path.clips) continue;
    const rect = boundsOfPath(content.ops.slice(path.from, path.to), path.space);
    if (!rect.every(Number.isFinite)) continue;
    drawings.push({ rect, images: [] });
    paths.push(path);
    if (drawings.length > MOST) return [];
  }
  const parts = joined(drawings.filter(({ rect }) => isPart(rect))).filter(({ rect }) => isPart(rect));
  return withShapes(parts, content, paths);
}

function withShapes(drawings: readonly PrintedDrawing[], { ops, resources }: ContentText, paths: readonly DrawnPath[]) {
  const paints = paintsOf(ops, resources);
  const shapes = new Map(drawings.map(drawing => [drawing, drawing.images.length ? undefined : ([] as PlainShape[])]));
  let drawing: PrintedDrawing | undefined;
  for (const { from, to, space } of paths) {
    const path = ops.slice(from, to);
    const isIn = ({ rect }: PrintedDrawing) => isWithin(boundsOfPath(path, space), rect);
    // Mostly the one that had the path before.
    if (!drawing || !isIn(drawing)) drawing = drawings.find(isIn);
    const known = drawing && shapes.get(drawing);
    const drawn = known && plainShapes(path, space, ops[to] as ContentOp, paints.get(to) as Paint);
    if (drawn) known.push(...drawn);
    else if (drawing) shapes.set(drawing, undefined);
  }
  return drawings.map(drawing => {
    const own = shapes.get(drawing);
    return own ? { ...drawing, shapes: joinShapes(own) } : drawing;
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
