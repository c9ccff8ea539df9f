import { placedLook } from '../../content/annotationDrawings';
import { fillOf } from '../../content/fill';
import type { ContentOp } from '../../content/operands';
import { SHOWING } from '../../content/operators';
import {
  isOpaqueImage,
  lineWidthOf,
  type Paint,
  PLAIN_PAINT,
  paintInForm,
  paintingsOf,
  seenOf,
  seenOfImage,
} from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { PAINTING } from '../../content/paths';
import { isWithin } from '../../geometry/boxes';
import {
  areaOf,
  boundsOf,
  inflate,
  type Matrix,
  type Point,
  pointBetween,
  type Rect,
  signedArea,
  vectorBetween,
} from '../../geometry/geometry';
import { pointsOf } from '../../pageObjects/pathPoints';
import { asStream, dictAt, nameAt, numberAt, numbersAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFPage, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { seenRect } from './hidesInk';

/** Points: a thinner line can be drawn through a word or around it, and the word is still read. */
const THICK = 6;
/** Points: what is narrower hides no letter. */
const THINNEST = 3;
const DEEPEST = 5;
const MOST_PARTS = 2000;
/** The share of its box that a drawing fills at least to hide what lies there. */
const MOST_FREE = 0.5;
/** Annotations that readers show as a small sign, which people put anywhere. */
const SIGNS = new Set(['Text', 'FileAttachment', 'Sound']);
/** Points: no sign is larger. */
const LARGEST_SIGN = 40;
/** Of 1: as bright as paper. */
const PAPER = 0.9;

interface Part {
  rect: Rect;
  /** It can't be told from paper: only who wants to hide something draws that. */
  isLikePaper: boolean;
}

/** Where an annotation lets nothing be seen of what lies under it, in the space of its page. */
export function opaqueParts(page: PDFPage, annotation: PDFDict): Rect[] {
  const rect = seenRect(annotation);
  const subtype = nameAt(annotation, 'Subtype') ?? '';
  if (!rect || subtype === 'Popup') return [];
  const look = placedLook(page, annotation);
  if (!look) return isFilledByReaders(annotation, subtype) ? [rect] : [];
  const form = asStream(annotation.context.lookup(look.form));
  if (!form) return [];
  const { parts, showsLetters } = partsOf(form, { ...PLAIN_PAINT, space: look.matrix });
  // Markers shine through in most readers, whatever their drawing says. But they only mark.
  if (look.multiplies && !showsLetters) return [];
  const isSign = SIGNS.has(subtype) && Math.max(rect[2] - rect[0], rect[3] - rect[1]) <= LARGEST_SIGN;
  return isSign && parts.some(({ isLikePaper }) => !isLikePaper) ? [] : parts.map(part => part.rect);
}

/** Without a drawing of its own, readers fill it by these colours (ISO 32000-1, 12.5.6). */
function isFilledByReaders(annotation: PDFDict, subtype: string): boolean {
  const fill =
    subtype === 'Widget'
      ? numbersAt(dictAt(annotation, 'MK'), 'BG')
      : numbersAt(annotation, subtype === 'FreeText' ? 'C' : 'IC');
  return !!fill?.length && (numberAt(annotation, 'CA') ?? 1) === 1;
}

function partsOf(look: PDFStream, around: Paint) {
  const parts: Part[] = [];
  let showsLetters = false;
  function add(rect: Rect | undefined | null, isLikePaper = false) {
    if (rect && Math.min(rect[2] - rect[0], rect[3] - rect[1]) >= THINNEST) parts.push({ rect, isLikePaper });
  }
  function walk(form: PDFStream, outer: Paint, depth: number) {
    const data = readableBytes(form);
    const resources = dictAt(form.dict, 'Resources');
    const ops: readonly ContentOp[] = data ? parseContent(data) : [];
    showsLetters ||= ops.some(({ op }) => SHOWING.has(op));
    for (const { rank, operation, paint, path, drawn } of paintingsOf(ops, resources, paintInForm(form.dict, outer))) {
      if (paint.isBlended || paint.isMasked || parts.length > MOST_PARTS) continue;
      if (path) {
        const { fill, strokes } = PAINTING.get(operation.op) ?? {};
        const drawings = pointsOfParts(ops.slice(path.from, rank), paint.space);
        const isBright = (setting: Paint['fill']) => fillOf(setting, false).rgb.every(tone => tone >= PAPER);
        if (fill && paint.fillOpacity === 1)
          for (const rect of filledBy(drawings, fill === 'f*')) add(seenOf(rect, paint), isBright(paint.fill));
        const width = lineWidthOf(paint);
        if (strokes && paint.strokeOpacity === 1 && width >= THICK)
          for (const rect of linesOf(drawings, width)) add(seenOf(rect, paint), isBright(paint.stroke));
      } else if (paint.fillOpacity < 1) continue;
      else if (operation.op === 'sh') add(paint.clip);
      else if (drawn && nameAt(drawn.dict, 'Subtype') === 'Form') {
        if (depth < DEEPEST) walk(drawn, paint, depth + 1);
      } else if (operation.op === 'BI' || (drawn && isMostlyOpaque(drawn))) add(seenOfImage(paint));
    }
  }
  walk(look, around, 0);
  return { parts, showsLetters };
}

/** The points of each part of a path: one begins with a move, or is a box. */
function pointsOfParts(path: readonly ContentOp[], space: Matrix): Point[][] {
  const parts: Point[][] = [];
  for (const operation of path) {
    if (operation.op === 'm' || operation.op === 're' || !parts.length) parts.push([]);
    parts.at(-1)?.push(...pointsOf(operation, space));
  }
  return parts.filter(points => points.length > 1);
}

/** The boxes that a path fills. A star or a tick leaves most of its own free, a frame the middle. */
function filledBy(parts: readonly Point[][], isEvenOdd: boolean): Rect[] {
  const filled: { rect: Rect; isLeft: boolean }[] = [];
  const rects: Rect[] = [];
  for (const points of parts) {
    const [rect, area] = [boundsOf(points), signedArea(points)];
    if (Math.abs(area) < MOST_FREE * areaOf(rect)) continue;
    const around = filled.find(other => isWithin(rect, other.rect));
    const isHole = around && (isEvenOdd || around.isLeft !== area > 0);
    if (isHole) rects.splice(rects.indexOf(around.rect), 1, ...sidesOf(around.rect, rect));
    else rects.push(rect);
    filled.push({ rect, isLeft: area > 0 });
  }
  return rects;
}

const sidesOf = ([x1, y1, x2, y2]: Rect, [left, bottom, right, top]: Rect): Rect[] => [
  [x1, y1, left, y2],
  [right, y1, x2, y2],
  [left, y1, right, bottom],
  [left, top, right, y2],
];

/** Along the lines between the points. */
function* linesOf(parts: readonly Point[][], width: number): Generator<Rect> {
  for (const points of parts) {
    for (const [at, to] of points.entries()) {
      const from = points[at - 1] ?? (points.at(-1) as Point);
      const along = vectorBetween(from, to);
      const steps = Math.min(MOST_PARTS, Math.ceil(Math.hypot(...along) / width));
      for (let step = 0; step < steps; step++) {
        const [x, y] = pointBetween(from, to, (step + 0.5) / steps);
        // Whichever way the line leans, it covers that much.
        yield inflate([x, y, x, y], (width / 2) * Math.SQRT1_2);
      }
    }
  }
}

/** Also through a mask, if that lets most of it be seen. One that we can't read is that of a stamp or a signature. */
function isMostlyOpaque(image: PDFStream): boolean {
  if (isOpaqueImage(image.dict)) return true;
  const soft = streamAt(image.dict, 'SMask');
  const mask = soft ?? streamAt(image.dict, 'Mask');
  const data = mask && readableBytes(mask);
  if (!data?.length) return false;
  let sum = 0;
  for (const byte of data) sum += byte;
  const share = sum / data.length / 255;
  const isTurned = (numbersAt(mask?.dict, 'Decode')?.[0] ?? 0) > 0;
  return (!soft === isTurned ? share : 1 - share) > MOST_FREE;
}
