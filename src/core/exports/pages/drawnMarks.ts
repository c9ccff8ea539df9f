// What a page draws besides its text, from one walk over the operations that were read with it.

import { hasKnownColor } from '../../content/fill';
import type { ContentOp } from '../../content/operands';
import { type EndedPath, type Paint, PLAIN_PAINT, paintsImage, seenOfImage, seenOfPath } from '../../content/paints';
import { PAINTING } from '../../content/paths';
import { isWithin } from '../../geometry/boxes';
import { areaOf, type Rect, transformRect } from '../../geometry/geometry';
import { colorsOnPaper, linesOf, MOST_LINES, PathShape, sizeOf } from '../../tables/drawnLines';
import { followPaints } from '../../text/followPaints';
import type { ContentText, PageText } from '../../text/pageText';
import type { BoxRect, HexColor, RuleLine, ShadeRect } from './exportPage';
import type { DrawnPath } from './graphicRegions';
import type { UprightPage } from './uprightPage';
import { hexColor, isPale } from './windowsLook';

export interface DrawnMarks {
  shades: ShadeRect[];
  rules: RuleLine[];
  boxes: BoxRect[];
  /** Where pictures are seen, but for one that is the whole page, as under a scan. */
  frames: Rect[];
  /** A picture is the whole page. */
  isPicture: boolean;
  /** What drawings are made of: all but the grounds. */
  paths: DrawnPath[];
  /** Thin boxes: what may part the cells of a table. */
  lines: Rect[];
}

const isNearlyBlack = (color: HexColor) => /^(?:[0-2].){3}$/.test(color);

/** But for what these operations of the page's own content paint. */
export function drawnMarks(
  text: Pick<PageText, 'streams'>,
  page: UprightPage,
  without: ReadonlySet<number> = new Set(),
): DrawnMarks {
  const marks: DrawnMarks = { shades: [], rules: [], boxes: [], frames: [], isPicture: false, paths: [], lines: [] };
  const pageArea = page.width * page.height;
  const grounds: Rect[] = [];
  const sheet = { ...PLAIN_PAINT, space: page.matrix, clip: transformRect(page.matrix, page.view) };
  followPaints(text, follow, sheet);
  return marks;

  function follow({ id, ops, resources }: ContentText, index: number, paint: Paint, path: EndedPath | undefined) {
    if (!id && without.has(index)) return;
    const operation = ops[index] as ContentOp;
    if (path?.isPainted) addPath(path, operation.op, ops.slice(path.from, index));
    else if (paintsImage(operation, resources)) addImage(seenOfImage(paint));
  }

  function addImage(rect: Rect | undefined) {
    if (!rect) return;
    const [width, height] = sizeOf(rect);
    if (width * height >= 0.85 * pageArea) marks.isPicture = true;
    else if (width >= 20 && height >= 20) marks.frames.push(rect);
  }

  function addPath(path: EndedPath, op: string, ops: readonly ContentOp[]) {
    const { paint } = path;
    // What is drawn through a mask of its own, such as the shadow of a box, is as good as unseen.
    if (paint.isMasked && !paint.group?.isMasked) return;
    const fills = !!PAINTING.get(op)?.fill;
    const { fill, stroke } = colorsOnPaper(path, op);
    const filled = fill && hexColor(fill);
    const stroked = stroke && hexColor(stroke);
    const rect = seenOfPath(path);
    if (!rect) return;
    if (!filled && !stroked) {
      if (fills && hasKnownColor(paint.fill) && paint.fillOpacity) addWhite(rect, new PathShape(ops, paint.space));
      return;
    }
    const [width, height] = sizeOf(rect);
    const shape = new PathShape(ops, paint.space);
    if (filled && !isPale(filled) && Math.min(width, height) >= LEAST_SIDE && grounds.length < MOST_GROUNDS)
      grounds.push(rect);
    marks.paths.push(...drawnPath(path, rect, shape, { filled, stroked, pageArea }));

    if (marks.lines.length < MOST_LINES) marks.lines.push(...linesOf(path, shape, !!stroked));

    const color = filled || (fills ? undefined : stroked);
    if (!color) return;
    const isPart = width * height < LEAST_GROUND * pageArea;
    if (height <= 3 && width >= LEAST_RULE * page.width) {
      marks.rules.push({ y: (rect[1] + rect[3]) / 2, x1: rect[0], x2: rect[2], color });
    } else if (filled) {
      for (const part of partsOf(path, shape)) {
        const [width, height] = sizeOf(part);
        if (width >= 20 && height >= 6 && areaOf(part) < LEAST_GROUND * pageArea)
          marks.shades.push({ rect: part, color });
      }
    } else if (width >= 40 && height >= 12 && isPart) marks.boxes.push({ rect, color });
  }

  /** A white logo is seen on a dark ground. White boxes there are panels and fields. */
  function addWhite(rect: Rect, { curved, diagonal }: PathShape) {
    if (!(curved || diagonal) || !grounds.some(ground => isWithin(rect, ground))) return;
    marks.paths.push({ rect, filled: true, stroked: false, curved, diagonal, colored: false, white: true });
  }
}

/** What a drawing has of a path. A ground is no part of one. */
export function drawnPath(
  { box }: Pick<EndedPath, 'box'>,
  rect: Rect,
  { curved, diagonal }: Pick<PathShape, 'curved' | 'diagonal'>,
  {
    filled,
    stroked,
    pageArea,
  }: { filled: HexColor | false | undefined; stroked: HexColor | false | undefined; pageArea: number },
): DrawnPath[] {
  // It may reach far beyond what is seen of it, as do the roads of a map in its frame.
  if (areaOf(curved || diagonal ? rect : box) >= LEAST_GROUND * pageArea) return [];
  const colored = !!filled && !isPale(filled) && !isNearlyBlack(filled);
  return [{ rect, filled: !!filled, stroked: !!stroked, curved, diagonal, colored }];
}

/** What is seen of a filled path: of boxes with paper between them each by itself, such as the covers of redacted words. */
function partsOf(path: EndedPath, { boxes }: PathShape): Rect[] {
  const covered = boxes.reduce((sum, box) => sum + areaOf(box), 0);
  const parts = boxes.length > 1 && covered < MOST_APART * areaOf(path.box) ? boxes : [path.box];
  return parts.map(box => seenOfPath({ box, paint: path.paint })).filter(part => part !== undefined);
}

/** The share of their bounds that boxes cover at most between which paper is seen. */
const MOST_APART = 0.9;

/** In points: lines that end nearer to each other meet. */
const MEET = 2;
/** A lower frame holds no text. */
const LEAST_FRAME = 12;
/** Pages with more rules are tables or drawings. */
const MOST_RULES = 200;

/** Frames of which each side is a line of its own, and that no line parts. */
export function linedBoxes({ rules, lines }: Pick<DrawnMarks, 'rules' | 'lines'>): BoxRect[] {
  if (rules.length < 2 || rules.length > MOST_RULES) return [];
  const uprights = lines.filter(line => sizeOf(line)[1] >= LEAST_FRAME && sizeOf(line)[0] <= 3);
  const sorted = rules.toSorted((a, b) => b.y - a.y);
  return sorted.flatMap(({ x1, x2, y, color }, at) => {
    const isSame = (rule: RuleLine) => Math.abs(rule.x1 - x1) < MEET && Math.abs(rule.x2 - x2) < MEET;
    const lower = sorted.slice(at + 1).find(rule => isSame(rule) && y - rule.y >= LEAST_FRAME);
    if (!lower) return [];
    const between = uprights.filter(([, bottom, , top]) => bottom > lower.y - 2 * MEET && top < y + 2 * MEET);
    // A side has a line for each paragraph.
    const isSide = (place: number) => {
      const along = between.filter(line => Math.abs((line[0] + line[2]) / 2 - place) < 2 * MEET);
      return along.some(line => line[1] < lower.y + MEET) && along.some(line => line[3] > y - MEET);
    };
    const isFrame = isSide(x1) && isSide(x2);
    const isParted = between.some(line => line[0] > x1 + 2 * MEET && line[2] < x2 - 2 * MEET);
    return isFrame && !isParted ? [{ rect: [x1, lower.y, x2, y] as const, color }] : [];
  });
}

/** Less is a mark in the margin, or the side of a box, in points. */
const LEAST_UPRIGHT = 40;

/** Among the lines of a page, what may part its columns. */
export const longUprights = (lines: readonly Rect[]) =>
  lines.filter(line => {
    const [width, height] = sizeOf(line);
    return height >= LEAST_UPRIGHT && width < height;
  });

/** Of the width of a page. */
export const LEAST_RULE = 0.25;
/** The share of the page from which on a fill is a ground. */
const LEAST_GROUND = 0.6;
/** The least width and height of a ground for white drawings, in points; maps have more of them than anybody looks through. */
const [LEAST_SIDE, MOST_GROUNDS] = [10, 200];
