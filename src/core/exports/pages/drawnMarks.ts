// What a page draws besides its text, from one walk over the operations that were read with it.

import { type FillSetting, fillOf, hasKnownColor, INITIAL_FILL, setFill } from '../../content/fill';
import { type ContentOp, isName } from '../../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../../content/paths';
import { changedSpace, innerSpace, unitBox } from '../../content/spaces';
import { applyMatrix, type Matrix, type Point, type Rect } from '../../geometry/geometry';
import { dictAt, nameAt, numberAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { formId } from '../../text/glyphs/operations';
import type { ContentText, PageText } from '../../text/pageText';
import type { BoxRect, HexColor, RuleLine, ShadeRect } from './exportPage';
import type { DrawnPath } from './graphicRegions';
import type { UprightPage } from './uprightPage';
import { hexColor, isPale } from './windowsLook';

export interface DrawnMarks {
  shades: ShadeRect[];
  rules: RuleLine[];
  boxes: BoxRect[];
  /** Where pictures lie, but not one that is the whole page, as under a scan. */
  frames: Rect[];
  /** There is such a one. */
  isPicture: boolean;
  paths: DrawnPath[];
  /** Thin boxes: what may part the cells of a table. */
  lines: Rect[];
}

interface State {
  ctm: Matrix;
  fill: FillSetting;
  stroke: FillSetting;
  opacity: Opacity;
}

interface Opacity {
  /** From 0 to 1. */
  fill: number;
  stroke: number;
  /** What is drawn through a mask, such as the shadow of a box, is as good as unseen. */
  isMasked: boolean;
}

/** Undefined for what isn't seen on white paper. */
function colorOf(setting: FillSetting, opacity: number): HexColor | undefined {
  if (!hasKnownColor(setting)) return undefined;
  const onWhite = (part: number) => 1 - opacity * (1 - part);
  const [red, green, blue] = fillOf(setting, false).rgb;
  const color = hexColor([onWhite(red), onWhite(green), onWhite(blue)]);
  return /^(?:F[89A-F]){3}$/.test(color) ? undefined : color;
}

const isNearlyBlack = (color: HexColor) => /^(?:[0-2].){3}$/.test(color);

const OPAQUE: Opacity = { fill: 1, stroke: 1, isMasked: false };

const changedOpacity = ({ fill, stroke, isMasked }: Opacity, settings: PDFDict): Opacity => ({
  fill: numberAt(settings, 'ca') ?? fill,
  stroke: numberAt(settings, 'CA') ?? stroke,
  isMasked: dictAt(settings, 'SMask') ? true : nameAt(settings, 'SMask') ? false : isMasked,
});

export function drawnMarks({ streams }: Pick<PageText, 'streams'>, page: UprightPage): DrawnMarks {
  const marks: DrawnMarks = { shades: [], rules: [], boxes: [], frames: [], isPicture: false, paths: [], lines: [] };
  const pageArea = page.width * page.height;
  const content = streams.get('');
  if (content) walk(content, { ctm: page.matrix, fill: INITIAL_FILL, stroke: INITIAL_FILL, opacity: OPAQUE });
  return marks;

  function walk(content: ContentText, state: State) {
    const saved: State[] = [];
    let path = new Path();
    for (const [index, operation] of content.ops.entries()) {
      const { op, args } = operation;
      if (CONSTRUCTING.has(op)) {
        path.add(operation, state.ctm);
        continue;
      }
      if (PAINTING.has(op)) {
        paint(path, op, state);
        path = new Path();
        continue;
      }
      switch (op) {
        case 'q':
          saved.push({ ...state });
          break;
        case 'Q':
          Object.assign(state, saved.pop());
          break;
        case 'cm':
          state.ctm = changedSpace(operation, state.ctm);
          break;
        case 'gs': {
          const name = args.at(-1);
          const settings = isName(name) ? dictAt(dictAt(content.resources, 'ExtGState'), name.v) : undefined;
          if (settings) state.opacity = changedOpacity(state.opacity, settings);
          break;
        }
        case 'g':
        case 'rg':
        case 'k':
        case 'cs':
        case 'sc':
        case 'scn':
          state.fill = setFill(state.fill, operation, content.resources);
          break;
        case 'G':
        case 'RG':
        case 'K':
        case 'CS':
        case 'SC':
        case 'SCN':
          state.stroke = setFill(state.stroke, { ...operation, op: op.toLowerCase() }, content.resources);
          break;
        case 'BI':
          image(state.ctm);
          break;
        case 'Do': {
          const name = args.at(-1);
          if (!isName(name)) break;
          const drawn = streamAt(dictAt(content.resources, 'XObject'), name.v);
          const inner = streams.get(formId(content, name.v, index));
          if (nameAt(drawn?.dict, 'Subtype') === 'Image') image(state.ctm);
          else if (inner) walk(inner, { ...state, ctm: innerSpace(drawn?.dict, state.ctm) });
        }
      }
    }
  }

  function image(ctm: Matrix) {
    const rect = unitBox(ctm);
    const [width, height] = sizeOf(rect);
    if (width * height >= 0.85 * pageArea) marks.isPicture = true;
    else if (width >= 20 && height >= 20) marks.frames.push(rect);
  }

  function paint({ bounds, curved, diagonal, sides, bars }: Path, op: string, state: State) {
    const { fill, strokes } = PAINTING.get(op) ?? {};
    if (state.opacity.isMasked) return;
    const filled = fill && colorOf(state.fill, state.opacity.fill);
    const stroked = strokes && colorOf(state.stroke, state.opacity.stroke);
    const { rect } = bounds;
    const [width, height] = sizeOf(rect);
    // A path without a point is endlessly small.
    if (!(filled || stroked) || !(width >= 0)) return;
    const colored = !!filled && !isPale(filled) && !isNearlyBlack(filled);
    marks.paths.push({ rect, filled: !!filled, stroked: !!stroked, curved, diagonal, colored });

    if (marks.lines.length < MOST_LINES && !curved && !diagonal) {
      marks.lines.push(...bars, ...(stroked ? sides : []));
      if (!bars.length && Math.min(width, height) <= THIN) marks.lines.push(rect);
    }

    const color = filled || (fill ? undefined : stroked);
    if (!color) return;
    const isPart = width * height < 0.6 * pageArea;
    if (height <= 3 && width >= 0.25 * page.width) {
      marks.rules.push({ y: (rect[1] + rect[3]) / 2, x1: rect[0], x2: rect[2], color });
    } else if (filled) {
      if (width >= 20 && height >= 6 && isPart) marks.shades.push({ rect, color });
    } else if (width >= 40 && height >= 12 && isPart) marks.boxes.push({ rect, color });
  }
}

const boxOf = ([x1, y1]: Point, [x2, y2]: Point): Rect => [
  Math.min(x1, x2),
  Math.min(y1, y2),
  Math.max(x1, x2),
  Math.max(y1, y2),
];

const sizeOf = ([x1, y1, x2, y2]: Rect) => [x2 - x1, y2 - y1] as const;

/** In points. */
const THIN = 3.5;
/** Maps and plans have more, and no tables. */
const MOST_LINES = 5000;
const MOST_SIDES = 500;

/** Of a line that is neither level nor upright, in points. */
const LEAST_SLANT = 0.5;

class Path {
  readonly bounds = new PathBounds();
  curved = false;
  diagonal = false;
  /** Its level and upright lines. */
  readonly sides: Rect[] = [];
  /** Boxes so thin that they are lines. */
  readonly bars: Rect[] = [];
  private start: Point = [0, 0];
  private last: Point = [0, 0];

  add(operation: ContentOp, ctm: Matrix) {
    const { op, args } = operation;
    this.bounds.add(operation, ctm);
    const numbers = args as readonly number[];
    const place = (at: number) => applyMatrix(ctm, [numbers.at(at) ?? 0, numbers.at(at + 1) ?? 0]);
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
        this.leadTo(applyMatrix(ctm, [x + width, y]));
        const corner = applyMatrix(ctm, [x + width, y + height]);
        this.leadTo(corner);
        const box = boxOf(this.start, corner);
        if (Math.min(...sizeOf(box)) <= THIN) this.bars.push(box);
        this.leadTo(applyMatrix(ctm, [x, y + height]));
        this.leadTo(this.start);
        break;
      }
      case 'c':
      case 'v':
      case 'y':
        this.curved = true;
        this.last = applyMatrix(ctm, [numbers.at(-2) ?? 0, numbers.at(-1) ?? 0]);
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
