// Where added boxes lie. All is in display points: those of the page as it is shown, from its upper left corner.
import { strokeFrame, thinStroke } from '../../addedObjects/freehand';
import { isPathShape, type ShapeKind } from '../../addedObjects/shapes';
import { boundsOf, fitInto, inflate, intersect, type Point, type Rect, type Size } from '../../geometry/geometry';
import type { ExtraBox, ShapeBox } from './advancedExtras';

type Frame = Pick<ExtraBox, 'x' | 'y' | 'width' | 'height'>;

const MARGIN = 72;
const STEP = 14;
const STEPS = 10;

/** For the next box on a page that has so many: beside the one before. */
export function nextPlace(count: number): Pick<Frame, 'x' | 'y'> {
  const at = MARGIN + (count % STEPS) * STEP;
  return { x: at, y: at };
}

/** Around what lies there, so that nothing touches. */
const APART = 4;

/** The highest place below `top` where a new box covers nothing that is `taken`. Undefined where the page has none. */
export function freePlace(box: Size, page: Size, taken: readonly Rect[], top = 0): Pick<Frame, 'x' | 'y'> | undefined {
  const isFree = (y: number) =>
    taken.every(rect => !intersect(inflate(rect, APART), [MARGIN, y, MARGIN + box.width, y + box.height]));
  for (let y = Math.max(top + APART, MARGIN / 2); y + box.height <= page.height - MARGIN / 2; y += STEP / 2)
    if (isFree(y)) return { x: MARGIN, y: Math.round(y) };
  return undefined;
}

/** Texts that begin below this share of a page are its footer. */
const FOOT = 0.9;

/** What has grown over the footer or the end of its page goes up by as much. */
export function keptAbove<Box extends Frame>(before: Frame, box: Box, page: Size, texts: readonly Rect[]): Box {
  const end = before.y + before.height;
  const feet = texts.flatMap(([, top]) => (top > Math.max(end, FOOT * page.height) ? top - APART : []));
  const limit = Math.max(Math.min(end, page.height), Math.min(page.height - MARGIN / 4, ...feet));
  const y = Math.min(box.y, Math.max(APART, limit - box.height));
  return y < box.y ? { ...box, y } : box;
}

const frameOf = ({ x, y, width, height }: Frame): Rect => [x, y, x + width, y + height];

/** In points: a box that stands right below a text touches it. */
const TOUCHING = 2;

/** Whether a box lies on a text on which it didn't lie before. */
export const newlyCovers = (before: Frame, box: Frame, texts: readonly Rect[]): boolean =>
  texts
    .map(text => inflate(text, -TOUCHING))
    .some(text => intersect(text, frameOf(box)) && !intersect(text, frameOf(before)));

/** To the next line of a grid, or to a whole point. */
const snapped = (value: number, step = 1) => Math.round(value / step) * step;

/** By hand: it no longer stands among the text. */
export const nudgedBox = <Box extends ExtraBox>({ stood: _, gap: _gap, ...box }: Box, [dx, dy]: Point) =>
  ({ ...box, x: box.x + dx, y: box.y + dy }) as Box;

export function movedBox<Box extends ExtraBox>(box: Box, by: Point, step?: number): Box {
  const moved = nudgedBox(box, by);
  return { ...moved, x: snapped(moved.x, step), y: snapped(moved.y, step) };
}

const leastSize = ({ kind }: ExtraBox) => (kind === 'shape' ? [2, 2] : [12, 10]) as [width: number, height: number];

/** By its lower right corner. A picture keeps its proportions. */
export function resizedBox<Box extends ExtraBox>(box: Box, [dx, dy]: Point, step?: number): Box {
  const { x, y } = box;
  const [leastWidth, leastHeight] = leastSize(box);
  const width = Math.max(leastWidth, snapped(x + box.width + dx, step) - x);
  const height =
    box.kind === 'image'
      ? (box.height * width) / box.width
      : Math.max(leastHeight, snapped(y + box.height + dy, step) - y);
  return { ...box, width: Math.round(width), height: Math.max(1, Math.round(height)) };
}

/** A press without a drag names a point, a drag a rectangle. */
export type DrawnPlace = { point: Point } | { rect: Rect };

const LEAST_DRAG = 4;

export function drawnPlace(points: readonly Point[]): DrawnPlace {
  const [first = [0, 0]] = points;
  const rect = boundsOf([first, points.at(-1) ?? first]);
  const isClick = rect[2] - rect[0] < LEAST_DRAG && rect[3] - rect[1] < LEAST_DRAG;
  return isClick ? { point: first } : { rect };
}

const around = ([x, y]: Point, { width, height }: Size): Frame => ({
  x: Math.max(0, x - width / 2),
  y: Math.max(0, y - height / 2),
  width,
  height,
});

const rounded = ({ x, y, width, height }: Frame, parts = 1): Frame => {
  const round = (value: number) => Math.round(value * parts) / parts;
  return { x: round(x), y: round(y), width: round(width), height: round(height) };
};

/** Of a screen's pixel, in points. */
const PIXEL = 0.75;

/** As large as on a screen, unless that takes too much of the page. It fills a rectangle as far as it can. */
export function pictureFrame(picture: Size, page: Size, place: DrawnPlace | ReturnType<typeof nextPlace>): Frame {
  if ('rect' in place) {
    const [x1, y1, x2, y2] = place.rect;
    if (x2 > x1 && y2 > y1) {
      const size = fitInto(picture.width, picture.height, x2 - x1, y2 - y1);
      return rounded({ ...size, x: (x1 + x2 - size.width) / 2, y: (y1 + y2 - size.height) / 2 });
    }
  }
  const [width, height] = [picture.width * PIXEL, picture.height * PIXEL];
  const part = Math.min(1, (0.6 * page.width) / width, (0.5 * page.height) / height);
  const size = { width: width * part, height: height * part };
  if ('x' in place) return rounded({ ...size, ...place });
  return rounded(around('point' in place ? place.point : [place.rect[0], place.rect[1]], size));
}

const CLICKED_SHAPE: Size = { width: 100, height: 60 };

/** The frame of a drawn shape; nothing for a line that has no length. */
export function shapeFrame(shape: ShapeKind, points: readonly Point[]): (Frame & Pick<ShapeBox, 'points'>) | null {
  const place = drawnPlace(points);
  if (isPathShape(shape)) {
    const ends = [points[0], points.at(-1)].filter(point => point !== undefined);
    const isShort = 'point' in place && (shape !== 'freehand' || isSmall(points));
    if (isShort) return null;
    const { points: parts, ...frame } = strokeFrame(shape === 'freehand' ? thinStroke(points) : ends);
    return { ...rounded(frame, 10), points: parts };
  }
  if ('point' in place) return rounded(around(place.point, CLICKED_SHAPE), 10);
  const [x, y, x2, y2] = place.rect;
  return rounded({ x, y, width: x2 - x, height: y2 - y }, 10);
}

/** A stroke may end where it began. */
function isSmall(points: readonly Point[]) {
  const [x1, y1, x2, y2] = boundsOf(points);
  return x2 - x1 < LEAST_DRAG && y2 - y1 < LEAST_DRAG;
}
