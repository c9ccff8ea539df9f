// What a page draws besides its text, from one walk over the operations that were read with it.

import { type FillSetting, fillOf, hasKnownColor } from '../../content/fill';
import type { ContentOp } from '../../content/operands';
import { type EndedPath, type Paint, PLAIN_PAINT, paintsImage, seenOfImage, seenOfPath } from '../../content/paints';
import { PAINTING } from '../../content/paths';
import { isWithin } from '../../geometry/boxes';
import { applyMatrix, areaOf, type Matrix, type Point, type Rect, transformRect } from '../../geometry/geometry';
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

/** The colour of a fill or a line; undefined for one that isn't seen on white paper. */
function colorOf(setting: FillSetting, opacity: number): HexColor | undefined {
  if (!hasKnownColor(setting)) return undefined;
  const onWhite = (part: number) => 1 - opacity * (1 - part);
  const [red, green, blue] = fillOf(setting, false).rgb;
  const color = hexColor([onWhite(red), onWhite(green), onWhite(blue)]);
  return /^(?:F[89A-F]){3}$/.test(color) ? undefined : color;
}

const isNearlyBlack = (color: HexColor) => /^(?:[0-2].){3}$/.test(color);

export function drawnMarks(text: Pick<PageText, 'streams'>, page: UprightPage): DrawnMarks {
  const marks: DrawnMarks = { shades: [], rules: [], boxes: [], frames: [], isPicture: false, paths: [], lines: [] };
  const pageArea = page.width * page.height;
  const grounds: Rect[] = [];
  const sheet = { ...PLAIN_PAINT, space: page.matrix, clip: transformRect(page.matrix, page.view) };
  followPaints(text, follow, sheet);
  return marks;

  function follow({ ops, resources }: ContentText, index: number, paint: Paint, path: EndedPath | undefined) {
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
    const { fill, strokes } = PAINTING.get(op) ?? {};
    const { paint } = path;
    // What is drawn through a mask of its own, such as the shadow of a box, is as good as unseen.
    if (paint.isMasked && !paint.group?.isMasked) return;
    const filled = fill && colorOf(paint.fill, paint.fillOpacity);
    const stroked = strokes && colorOf(paint.stroke, paint.strokeOpacity);
    const rect = seenOfPath(path);
    if (!rect) return;
    if (!filled && !stroked) {
      if (fill && hasKnownColor(paint.fill) && paint.fillOpacity) addWhite(rect, new Path(ops, paint.space));
      return;
    }
    const [width, height] = sizeOf(rect);
    const { curved, diagonal, sides, bars } = new Path(ops, paint.space);
    const colored = !!filled && !isPale(filled) && !isNearlyBlack(filled);
    if (filled && !isPale(filled) && Math.min(width, height) >= LEAST_SIDE && grounds.length < MOST_GROUNDS)
      grounds.push(rect);
    // A ground is no part of a drawing. It may reach far beyond what is seen of it, as do the roads of a map in its frame.
    if (areaOf(curved || diagonal ? rect : path.box) < LEAST_GROUND * pageArea)
      marks.paths.push({ rect, filled: !!filled, stroked: !!stroked, curved, diagonal, colored });

    if (marks.lines.length < MOST_LINES && !curved && !diagonal) {
      const seen = (boxes: readonly Rect[]) =>
        boxes.map(box => seenOfPath({ box, paint })).filter(part => part !== undefined);
      marks.lines.push(...seen(bars), ...(stroked ? seen(sides) : []));
      if (!bars.length && Math.min(width, height) <= THIN) marks.lines.push(rect);
    }

    const color = filled || (fill ? undefined : stroked);
    if (!color) return;
    const isPart = width * height < LEAST_GROUND * pageArea;
    if (height <= 3 && width >= 0.25 * page.width) {
      marks.rules.push({ y: (rect[1] + rect[3]) / 2, x1: rect[0], x2: rect[2], color });
    } else if (filled) {
      if (width >= 20 && height >= 6 && isPart) marks.shades.push({ rect, color });
    } else if (width >= 40 && height >= 12 && isPart) marks.boxes.push({ rect, color });
  }

  /** A white logo is seen on a dark ground. White boxes there are panels and fields. */
  function addWhite(rect: Rect, { curved, diagonal }: Path) {
    if (!(curved || diagonal) || !grounds.some(ground => isWithin(rect, ground))) return;
    marks.paths.push({ rect, filled: true, stroked: false, curved, diagonal, colored: false, white: true });
  }
}

const boxOf = ([x1, y1]: Point, [x2, y2]: Point): Rect => [
  Math.min(x1, x2),
  Math.min(y1, y2),
  Math.max(x1, x2),
  Math.max(y1, y2),
];

const sizeOf = ([x1, y1, x2, y2]: Rect) => [x2 - x1, y2 - y1] as const;

/** The share of the page from which on a fill is a ground. */
const LEAST_GROUND = 0.6;
/** Up to which height or width a box is a line, in points. */
const THIN = 3.5;
/** Maps and plans have more lines than these, and no tables. */
const MOST_LINES = 5000;
const MOST_SIDES = 500;
/** The least width and height of a ground for white drawings, in points; maps have more of them than anybody looks through. */
const [LEAST_SIDE, MOST_GROUNDS] = [10, 200];

/** How far a line goes both across and up, in points, that is neither level nor upright. */
const LEAST_SLANT = 0.5;

class Path {
  curved = false;
  diagonal = false;
  /** The level and upright lines of the path. */
  readonly sides: Rect[] = [];
  /** Boxes so thin that they are lines. */
  readonly bars: Rect[] = [];
  private start: Point = [0, 0];
  private last: Point = [0, 0];

  constructor(ops: readonly ContentOp[], space: Matrix) {
    for (const operation of ops) this.add(operation, space);
  }

  private add({ op, args }: ContentOp, space: Matrix) {
    const numbers = args as readonly number[];
    const place = (at: number) => applyMatrix(space, [numbers.at(at) ?? 0, numbers.at(at + 1) ?? 0]);
    switch (op) {
      case 'm':
        this.start = place(0);
        this.last = this.start;
        break;
      case 'l':
        this.leadTo(place(0));
        break;
      case 'h':
        this.leadTo(this.start);
        break;
      case 're': {
        const [x = 0, y = 0, width = 0, height = 0] = numbers;
        this.start = place(0);
        this.last = this.start;
        this.leadTo(applyMatrix(space, [x + width, y]));
        const corner = applyMatrix(space, [x + width, y + height]);
        this.leadTo(corner);
        const box = boxOf(this.start, corner);
        if (Math.min(...sizeOf(box)) <= THIN) this.bars.push(box);
        this.leadTo(applyMatrix(space, [x, y + height]));
        this.leadTo(this.start);
        break;
      }
      case 'c':
      case 'v':
      case 'y':
        this.curved = true;
        this.last = applyMatrix(space, [numbers.at(-2) ?? 0, numbers.at(-1) ?? 0]);
    }
  }

  private leadTo(next: Point) {
    const [x, y] = this.last;
    const [across, up] = [Math.abs(next[0] - x), Math.abs(next[1] - y)];
    this.diagonal ||= across > LEAST_SLANT && up > LEAST_SLANT;
    if (across + up > THIN && this.sides.length < MOST_SIDES) this.sides.push(boxOf(this.last, next));
    this.last = next;
  }
}
