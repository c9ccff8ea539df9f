// What a page draws besides its text, from one walk over the operations of the rendering engine.
import {
  applyMatrix,
  boundsOf,
  boundsUnder,
  IDENTITY,
  type Matrix,
  multiplyMatrices,
  type Point,
  type Rect,
} from '../../../../core/document/geometry';
import type { BoxRect, HexColor, RuleLine, ShadeRect } from '../../../../core/exports/pages/exportPage';
import type { DrawnPath } from '../../../../core/exports/pages/graphicRegions';
import type { UprightPage } from '../../../../core/exports/pages/uprightPage';
import type { OperatorList } from '../../drawing/operationFilters';
import { type EngineDocument, enginePage } from '../../opening/engine';
import { AnnotationMode, OPS } from '../../opening/engineLibrary';

export interface DrawnMarks {
  shades: ShadeRect[];
  rules: RuleLine[];
  boxes: BoxRect[];
  /** Where pictures lie, but not one that is the whole page, as under a scan. */
  frames: Rect[];
  /** Only where they were asked for. */
  paths: DrawnPath[];
}

/**
 * A state is replaced and never changed in place, so saving it needs no copy.
 */
interface State {
  ctm: Matrix;
  fill: HexColor;
  stroke: HexColor;
}

const BLACK = '000000';
const BOTH = [OPS.fillStroke, OPS.eoFillStroke, OPS.closeFillStroke, OPS.closeEOFillStroke];
const FILLS = new Set([OPS.fill, OPS.eoFill, ...BOTH]);
const STROKES = new Set([OPS.stroke, OPS.closeStroke, ...BOTH]);

/** On white paper it isn't seen. */
const isWhitish = (color: HexColor) => /^(?:F[89A-F]){3}$/.test(color);

/**
 * Annotations are left out of the operations, so their drawings don't count as marks of the page.
 */
export async function readMarks(pdf: EngineDocument, pageIndex: number, upright: UprightPage, withPaths: boolean) {
  const page = await enginePage(pdf, pageIndex);
  const operations = await page.getOperatorList({ annotationMode: AnnotationMode.DISABLE });
  page.cleanup();
  return drawnMarks(operations, upright, withPaths);
}

type Page = Pick<UprightPage, 'matrix' | 'width' | 'height'>;

/**
 * Replays the operations in order, keeping matrix and colors as the engine would, and sorts what
 * is painted into the marks. Starting from the page's matrix puts all rects in upright page
 * coordinates.
 */
export function drawnMarks({ fnArray, argsArray }: OperatorList, page: Page, withPaths: boolean): DrawnMarks {
  const marks: DrawnMarks = { shades: [], rules: [], boxes: [], frames: [], paths: [] };
  const initial: State = { ctm: page.matrix, fill: BLACK, stroke: BLACK };
  const saved: State[] = [];
  let state = initial;

  // The new matrix acts before the current one. Anything but six numbers, such as the null of a
  // form without a matrix, changes nothing.
  const change = (matrix: unknown) => {
    const numbers = Array.from((matrix ?? []) as ArrayLike<number>);
    if (numbers.length === 6) state = { ...state, ctm: multiplyMatrices(numbers as unknown as Matrix, state.ctm) };
  };
  // An image fills the unit square, so the matrix alone gives its place. On a page of 600 by 800,
  // one of 408000 square units or more (85 %) counts as the whole page, and one under 20 on either
  // side is too small.
  const image = (place: Matrix = IDENTITY) => {
    const rect = boundsUnder(multiplyMatrices(place, state.ctm), [0, 0, 1, 1]);
    const [width, height] = sizeOf(rect);
    if (width >= 20 && height >= 20 && width * height < 0.85 * page.width * page.height) marks.frames.push(rect);
  };

  for (const [index, operation] of fnArray.entries()) {
    const args = argsArray[index] as unknown[];
    switch (operation) {
      case OPS.save:
      case OPS.beginGroup:
        saved.push(state);
        break;
      case OPS.paintFormXObjectBegin:
        // Saved before the form's matrix is applied, so that the end of the form takes it back.
        saved.push(state);
        change(args[0]);
        break;
      case OPS.restore:
      case OPS.endGroup:
      case OPS.paintFormXObjectEnd:
        // One restore too many falls back to the state of the page's start.
        state = saved.pop() ?? initial;
        break;
      case OPS.transform:
        change(args);
        break;
      case OPS.setFillRGBColor:
        state = { ...state, fill: hexColor(args[0]) ?? state.fill };
        break;
      case OPS.setStrokeRGBColor:
        state = { ...state, stroke: hexColor(args[0]) ?? state.stroke };
        break;
      case OPS.paintImageXObject:
      case OPS.paintInlineImageXObject:
      case OPS.paintImageMaskXObject:
        image();
        break;
      case OPS.paintImageXObjectRepeat: {
        const [, width, height, places] = args as [string, number, number, ArrayLike<number>];
        // The places are pairs of x and y, one for each copy of the same image.
        for (let at = 0; at + 1 < places.length; at += 2)
          image([width, 0, 0, height, places[at] as number, places[at + 1] as number]);
        break;
      }
      case OPS.paintInlineImageXObjectGroup:
        for (const { transform } of args[1] as { transform: Matrix }[]) image(transform);
        break;
      case OPS.constructPath:
        path(args as [number, [Float32Array | null], ArrayLike<number> | null]);
    }
  }

  // The bounds are in the path's own coordinates and need the current matrix. A path without
  // bounds, or with nothing but whitish paint, leaves no mark.
  function path([paint, [commands], bounds]: [number, [Float32Array | null], ArrayLike<number> | null]) {
    const fills = FILLS.has(paint) && !isWhitish(state.fill);
    const strokes = STROKES.has(paint) && !isWhitish(state.stroke);
    if (!bounds || !(fills || strokes)) return;
    const rect = boundsUnder(state.ctm, Array.from(bounds) as unknown as Rect);
    if (withPaths && commands) {
      const shape = shapeOf(commands, state.ctm);
      if (shape) marks.paths.push({ ...shape, filled: fills, stroked: strokes });
    }
    const [width, height] = sizeOf(rect);
    const color = fills ? state.fill : state.stroke;
    const isPart = width * height < 0.6 * page.width * page.height;
    // A path whose fill is whitish but whose outline is seen ends here: it is among the paths, if
    // they were asked for, but gives no rule, shade or box.
    if (!fills && FILLS.has(paint)) return;
    // Rules are tested first, so a thin filled bar is one too: on a page 600 wide, a bar of 200 by
    // 2 becomes a rule at its middle height. Shades and boxes must cover less than 60 % of the
    // page, which leaves out backgrounds and page frames.
    if (height <= 3 && width >= 0.25 * page.width)
      marks.rules.push({ y: (rect[1] + rect[3]) / 2, x1: rect[0], x2: rect[2], color });
    else if (fills && width >= 20 && height >= 6 && isPart) marks.shades.push({ rect, color });
    else if (!fills && width >= 40 && height >= 12 && isPart) marks.boxes.push({ rect, color });
  }
  return marks;
}

const sizeOf = ([x1, y1, x2, y2]: Rect) => [x2 - x1, y2 - y1] as const;

const hexColor = (value: unknown): HexColor | undefined =>
  typeof value === 'string' && /^#[\da-f]{6}$/i.test(value) ? value.slice(1).toUpperCase() : undefined;

/** How the engine writes a path: each of these numbers, and the coordinates of as many points. */
const POINTS = [1, 1, 3, 2, 0];
/**
 * A command's number is its index in the list, so these are 0, 1 and 4.
 */
const [MOVE, LINE, , , CLOSE] = POINTS.keys();

/**
 * Follows the commands through the matrix. The rect encloses the control points of curves as well,
 * so it can be larger than the curve itself.
 */
function shapeOf(commands: Float32Array, ctm: Matrix): Pick<DrawnPath, 'rect' | 'curved' | 'diagonal'> | undefined {
  const points: Point[] = [];
  let [curved, diagonal] = [false, false];
  let [start, last]: [Point, Point] = [
    [0, 0],
    [0, 0],
  ];
  const leadTo = (next: Point) => {
    // Half a unit in both directions is needed, so a line that is only slightly off level isn't
    // diagonal.
    diagonal ||= Math.abs(next[0] - last[0]) > 0.5 && Math.abs(next[1] - last[1]) > 0.5;
    last = next;
  };
  for (let at = 0; at < commands.length; ) {
    const command = commands[at++] as number;
    const count = POINTS[command];
    // Without the count of its points, the next command can't be found; what was read so far still
    // counts.
    if (count === undefined) break;
    const passed: Point[] = [];
    for (let point = 0; point < count; point++, at += 2)
      passed.push(applyMatrix(ctm, [commands[at] as number, commands[at + 1] as number]));
    points.push(...passed);
    // Closing has no points of its own and leads back to the start of the subpath, so a slanted
    // closing side is noticed too.
    const next = passed.at(-1) ?? start;
    if (command === LINE || command === CLOSE) leadTo(next);
    else if (command !== MOVE) curved = true;
    if (command === MOVE) start = next;
    last = next;
  }
  return points.length ? { rect: boundsOf(points), curved, diagonal } : undefined;
}
