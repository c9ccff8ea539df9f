import type { AddedObject } from '../../../../core/addedObjects/addedObject';
import { shapeGeometry } from '../../../../core/addedObjects/shapes';
import { isTextOfPage } from '../../../../core/addedObjects/textOfPage';
import { commentAt } from '../../../../core/comments/shape/commentAt';
import { isShownByFile } from '../../../../core/comments/takenComment';
import {
  applyMatrix,
  inflate,
  invertMatrix,
  isInRect,
  type Point,
  type Rect,
  shareInside,
  transformRect,
} from '../../../../core/geometry/geometry';
import { localFrame, visualSize } from '../../../../core/geometry/viewGeometry';
import { elementBounds, type PageElement } from '../../../../core/opening/pageElement';
import { commentsUi, shownOn } from '../../../state/comments/comments';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { stepsPath } from '../../kit/pageLayers/svgPaths';
import { movableKinds } from './elementDrag';

/** In pixels: how far beside a thin line one may point. */
const REACH = 3;

/** What covers more of its page can't be told from it: the page is dragged. */
const MOST_COVERED = 0.9;

/** What can be dragged at a pixel of a thumbnail. */
export function elementUnder(app: AppWindow, frame: PageFrame, pixel: Point): PageElement | undefined {
  const [point, reach] = [applyMatrix(frame.toPage, pixel), REACH / frame.scale];
  const page: Rect = [0, 0, frame.width, frame.height];
  const isApart = (element: PageElement) =>
    shareInside(page, transformRect(frame.toLayer, elementBounds(element))) < MOST_COVERED;

  const movable = app.get(movableKinds);
  const comments = movable.annotation && !app.get(commentsUi).hidden ? shownOn(app, frame) : [];
  const comment = commentAt(comments, point, reach);
  const objects = movable.object
    ? frame.page.objects.filter(object => !isTextOfPage(object.id) && isOn(object, point, reach))
    : [];
  const found: PageElement[] = objects.toReversed().map(value => ({ kind: 'object', value }));
  if (comment && !isShownByFile(comment, frame.page)) found.unshift({ kind: 'annotation', value: comment });
  return found.find(isApart);
}

/** Kept, since the pointer asks at each move. */
let pen: OffscreenCanvasRenderingContext2D | null | undefined;

/** Of a bare outline only the line counts, as with comments. */
function isOn(object: AddedObject, point: Point, reach: number) {
  if (!isInRect(point, inflate(object.rect, reach))) return false;
  if (object.kind !== 'shape' || object.fill) return true;
  const { rect, rotation, shape, width, points } = object;
  const size = visualSize(rect, rotation);
  const { outline, head = [] } = shapeGeometry(shape, size.width, size.height, width, points);
  const [x, y] = applyMatrix(invertMatrix(localFrame(rect, rotation).matrix), point);
  pen ??= new OffscreenCanvas(1, 1).getContext('2d');
  if (!pen) return true;
  pen.lineWidth = width + 2 * reach;
  return pen.isPointInStroke(new Path2D(stepsPath([...outline, ...head])), x, size.height - y);
}
