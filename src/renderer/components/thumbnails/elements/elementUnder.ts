import { commentAt } from '../../../../core/comments/shape/commentAt';
import { applyMatrix, inflate, invertMatrix, isInRect, type Point } from '../../../../core/document/geometry';
import type { PageElement } from '../../../../core/document/pageElement';
import { localFrame, visualSize } from '../../../../core/document/viewGeometry';
import type { AddedObject } from '../../../../core/objects/addedObject';
import { shapeGeometry } from '../../../../core/objects/shapes';
import { commentsUi } from '../../../state/comments';
import type { AppWindow } from '../../../window/appWindow';
import { shownOn } from '../../comments/selecting/commentUnder';
import type { PageFrame } from '../../kit/pageFrame';
import { stepsPath } from '../../kit/svgPaths';
import { movableKinds } from './elementDrag';

/** In pixels: how far beside a thin line one may point. */
const REACH = 3;

/** What can be dragged at a pixel of a thumbnail: of a bare outline only its line, or the page could not be dragged. */
export function elementUnder(app: AppWindow, frame: PageFrame, pixel: Point): PageElement | undefined {
  const [point, reach] = [applyMatrix(frame.toPage, pixel), REACH / frame.scale];
  const { annotation, object } = app.get(movableKinds);
  const comments = annotation && !app.get(commentsUi).hidden ? shownOn(app, frame) : [];
  const comment = commentAt(comments, point, reach);
  if (comment) return { kind: 'annotation', value: comment };
  const hit = object ? frame.page.objects.findLast(added => isOn(added, point, reach)) : undefined;
  return hit && { kind: 'object', value: hit };
}

function isOn(object: AddedObject, point: Point, reach: number) {
  if (!isInRect(point, inflate(object.rect, reach))) return false;
  if (object.kind !== 'shape' || object.fill) return true;
  const { rect, rotation, shape, width, points } = object;
  const size = visualSize(rect, rotation);
  const { outline, head = [] } = shapeGeometry(shape, size.width, size.height, width, points);
  const [x, y] = applyMatrix(invertMatrix(localFrame(rect, rotation).matrix), point);
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  if (!context) return true;
  context.lineWidth = width + 2 * reach;
  return context.isPointInStroke(new Path2D(stepsPath([...outline, ...head])), x, size.height - y);
}
