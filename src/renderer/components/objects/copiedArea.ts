import { intersect, type Rect, type Size } from '../../../core/document/geometry';
import { totalRotation } from '../../../core/document/pageSize';
import { moveWithin, placeOnSheet } from '../../../core/document/placeOnSheet';
import { visualSize } from '../../../core/document/viewGeometry';
import { objectsUi } from '../../state/objects';
import type { AppWindow } from '../../window/appWindow';
import { commentClipboard } from '../comments/selecting/commentClipboard';
import { besideOn, sheetOf } from './editObjects';

/** The system's clipboard has the picture of a part of a page. `isCut`: nothing of it stays there. */
export function areaCopied(app: AppWindow, pageId: string, area: Rect, isCut: boolean) {
  const from = sheetOf(app, pageId);
  const rect = from && intersect(area, from.size.view);
  // What was copied last is pasted.
  app.set(commentClipboard, { comments: [] });
  app.set(objectsUi, { clipboard: null, copiedArea: rect ? { rect, from, coveredOn: isCut ? null : pageId } : null });
}

/**
 * Where a picture is to be pasted that shows what was copied last: as large as it was, and at the same place. Another
 * window may have copied it; only its size, in points as it is seen, tells.
 */
export function placeOfCopy(app: AppWindow, pageId: string, picture: Size): Rect | undefined {
  const { copiedArea } = app.get(objectsUi);
  const to = sheetOf(app, pageId);
  if (!copiedArea || !to) return undefined;
  const { rect, from, coveredOn } = copiedArea;
  const rotation = totalRotation(from.size, from.rotation);
  const { width, height } = visualSize(rect, rotation);
  if (width !== picture.width || height !== picture.height) return undefined;

  const placed = placeOnSheet({ rect, rotation }, from, to).rect;
  const [dx, dy] = moveWithin(coveredOn === pageId ? besideOn(to) : [0, 0], [placed], to.size.view);
  const [x1, y1, x2, y2] = placed;
  const place: Rect = [x1 + dx, y1 + dy, x2 + dx, y2 + dy];
  // The next one lies beside this one.
  app.set(objectsUi, { copiedArea: { rect: place, from: to, coveredOn: pageId } });
  return place;
}
