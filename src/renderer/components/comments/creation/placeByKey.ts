import { applyLinear, type Point } from '../../../../core/geometry/geometry';
import type { Tool } from '../../../state/tools';
import type { DrawingTool } from './gesture';
import { GESTURES } from './gestures';

const AREA: Point = [120, 80];
const LENGTH: Point = [120, 0];

/** In points as seen, what a drag would measure. All other tools place by a click. */
const USUAL_SIZES: { readonly [Name in Tool]?: Point } = {
  rectangle: AREA,
  ellipse: AREA,
  polygon: AREA,
  cloud: AREA,
  line: LENGTH,
  arrow: LENGTH,
  polyline: LENGTH,
};

/** A shape comes around the point, in its usual size. */
export function placeByKey(sheet: DrawingTool, [x, y]: Point) {
  const { toPage, scale } = sheet.frame;
  const [width, height] = USUAL_SIZES[sheet.tool] ?? [0, 0];
  const [dx, dy] = applyLinear(toPage, [(width / 2) * scale, (height / 2) * scale]);
  const end: Point = [x + dx, y + dy];
  const gesture = GESTURES[sheet.tool]?.(sheet, [x - dx, y - dy]);
  gesture?.move?.(end);
  gesture?.end?.(end);
}
