import type { CustomStamp } from '../../../../core/comments/customStamp';
import { defaultColorFor } from '../../../../core/comments/palette';
import { translateAnnotation } from '../../../../core/comments/shape/changeShape';
import { findStamp, stampAnnotation, stampDesign } from '../../../../core/comments/stamps';
import type { Point, Rect } from '../../../../core/geometry/geometry';
import { placementOffset } from '../../../../core/opening/pageElement';
import { binaries } from '../../../state/comments/comments';
import { loadIdentity } from '../../../state/comments/identity';
import { loadToolDefaults } from '../../../state/comments/toolDefaults';
import { toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import { newComment } from './newComment';

/** Of the visible page: a stamp with a long line is no wider. */
const LARGEST = 0.9;

function smallerThan([left, bottom, right, top]: Rect, [x1, y1, x2, y2]: Rect): Rect {
  const scale = Math.min(1, (LARGEST * (right - left)) / (x2 - x1), (LARGEST * (top - bottom)) / (y2 - y1));
  return scale < 1 ? [x1, y1, x1 + scale * (x2 - x1), y1 + scale * (y2 - y1)] : [x1, y1, x2, y2];
}

/**
 * The stamp as the user sets it now, wherever it comes to lie: see `stampAnnotation`. One that has its own size stays
 * whole on the visible page: what hangs over its edge is neither seen nor printed.
 */
export function newStamp(app: AppWindow, id: string, own: readonly CustomStamp[]) {
  const inHand = app.get(toolSettings);
  const format = inHand.tool === 'stamp' ? inHand : { color: defaultColorFor('stamp'), ...loadToolDefaults('stamp') };
  const design = findStamp(
    id,
    own.filter(stamp => stamp.id === id).map(stamp => stampDesign(stamp, binaries.keep)),
  );
  const [look, identity] = [newComment(app, 'stamp', format), loadIdentity()];
  return (center: Point, rotation: number, view: Rect, drawn?: Rect) => {
    const stamp = stampAnnotation(design, look, identity, center, rotation, drawn);
    if (drawn) return stamp;
    const fitting = { ...stamp, rect: smallerThan(view, stamp.rect) };
    return translateAnnotation(fitting, ...placementOffset(fitting.rect, center, view));
  };
}
