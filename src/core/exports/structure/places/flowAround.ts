// What a text flows around: pictures, and texts in a frame of their own.
import type { Rect } from '../../../geometry/geometry';
import type { DocxImage, DocxLine, DocxPage, DocxSegment, HexColor } from '../../pages/exportPage';
import { boxOfSegment, endOf } from '../../pages/segments';
import type { MarkPiece } from '../notes';
import { linesWith } from '../regions';
import { holds, isSame } from './frames';

export interface Obstacle {
  rect: Rect;
  /** Between it and the text, in points. */
  gap: number;
  image?: DocxImage;
  /** What is written in it. */
  lines: DocxLine[];
  shade?: HexColor;
  border?: HexColor;
}

interface FlowingPage {
  /** Without them, and with the lines beside them as long as if they had the whole width. */
  page: DocxPage;
  obstacles: Obstacle[];
}

/** Takes from a page what its text flows around. */
export function takeObstacles(page: DocxPage): FlowingPage {
  const frames = [...page.shades, ...page.boxes].map(({ rect }) => ({ rect, image: undefined }));
  const pictures = page.images.map(image => ({ rect: image.rect, image }));
  let { lines } = page;
  const obstacles: Obstacle[] = [];
  for (const { rect, image } of [...frames, ...pictures]) {
    const isIn = image ? () => false : isInside(rect);
    const own = linesWith(lines, isIn);
    if (!image && (!own.length || own.some(hasNote))) continue;
    const others = linesWith(lines, (segment, line) => !isIn(segment, line));
    const flowing = flowAround(others, rect);
    if (!flowing) continue;
    lines = flowing.lines;
    obstacles.push({ rect, gap: flowing.gap, lines: own, ...(image ? { image } : looksOf(rect, page)) });
  }
  if (!obstacles.length) return { page, obstacles };
  const isFree = (rect: Rect) => !obstacles.some(obstacle => holds(obstacle.rect, rect));
  return {
    page: {
      ...page,
      lines,
      images: page.images.filter(image => !obstacles.some(obstacle => obstacle.image === image)),
      shades: page.shades.filter(({ rect }) => isFree(rect)),
      boxes: page.boxes.filter(({ rect }) => isFree(rect)),
      rules: page.rules.filter(({ x1, x2, y }) => isFree([x1, y, x2, y])),
      ...(page.uprights && { uprights: page.uprights.filter(isFree) }),
    },
    obstacles,
  };
}

const isInside = (rect: Rect) => (segment: DocxSegment, line: DocxLine) =>
  !segment.cell && holds(rect, boxOfSegment({ ...line, y: segment.y ?? line.y }, segment));

/** Word has no notes in a text box. */
const hasNote = ({ segments }: DocxLine) =>
  segments.some(({ pieces = [] }) => pieces.some(({ note }: MarkPiece) => note));

function looksOf(rect: Rect, { shades, boxes }: DocxPage): Pick<Obstacle, 'shade' | 'border'> {
  const [shade, border] = [shades, boxes].map(some => some.find(other => isSame(rect, other.rect))?.color);
  return { ...(shade && { shade }), ...(border && { border }) };
}

/** In text sizes: how far a line that runs above or below an obstacle may be from those beside it. */
const NEXT = 1.6;
/** In points. */
const [LEAST_GAP, MOST_GAP] = [3, 40];

/** The lines if those beside an obstacle are of a text that runs over the whole width above or below it. */
function flowAround(lines: readonly DocxLine[], [x1, y1, x2, y2]: Rect) {
  const isBeside = ({ y, size }: DocxLine) => y - 0.2 * size < y2 && y + 0.7 * size > y1;
  const from = lines.findIndex(isBeside);
  const to = lines.findLastIndex(isBeside) + 1;
  const beside = lines.slice(from, to);
  const [first, last] = [beside[0], beside.at(-1)];
  if (from < 0 || !first || !last || beside.length < 2) return undefined;
  const starts = beside.map(({ segments }) => segments[0]?.x ?? 0);
  const ends = beside.map(({ segments }) => endOf(segments.at(-1) as DocxSegment));
  const room = [Math.min(...starts), Math.max(...ends)] as const;
  const isLeft = room[1] < x1;
  if (!isLeft && room[0] < x2) return undefined;

  const isNext = (line: DocxLine | undefined, other: DocxLine) =>
    !!line && Math.abs(line.y - other.y) < NEXT * other.size && Math.abs(line.size - other.size) < 0.5;
  const whole = [
    { line: lines[from - 1], next: first },
    { line: lines[to], next: last },
  ].flatMap(({ line, next }) => {
    const [segment, more] = line?.segments ?? [];
    if (!segment || more || !isNext(line, next)) return [];
    const [start, end] = [segment.x, endOf(segment)];
    return Math.min(end, x2) - Math.max(start, x1) > (x2 - x1) / 2 && start < room[1] && end > room[0]
      ? [[start, end] as const]
      : [];
  })[0];
  if (!whole) return undefined;
  const gap = isLeft ? x1 - room[1] : room[0] - x2;
  if (gap > MOST_GAP) return undefined;
  const full = isLeft ? ([room[0], Math.max(whole[1], x2)] as const) : ([Math.min(whole[0], x1), room[1]] as const);
  const widened = beside.map(line => widen(line, room, full));
  return { lines: [...lines.slice(0, from), ...widened, ...lines.slice(to)], gap: Math.max(LEAST_GAP, gap) };
}

type Span = readonly [left: number, right: number];

/** A line that fills its room fills the whole width then, and begins as far from the edge as it did. */
function widen(line: DocxLine, [left, right]: Span, [wholeLeft, wholeRight]: Span): DocxLine {
  const x = line.segments[0]?.x ?? 0;
  const start = wholeLeft + x - left;
  const scale = (wholeRight - start) / (right - x);
  const segments = line.segments.map(segment => ({
    ...segment,
    x: start + (segment.x - x) * scale,
    width: segment.width * scale,
  }));
  return { ...line, segments };
}
