/*
 * Turns a drag on a zone into a move, a resize or a shift of one limit of its table. While the
 * pointer moves, `show` gets a preview worked out from the zone as it was at the press; the
 * document changes once, at the end. Both go through `dragged`, so the result follows the same
 * rules as the preview.
 */
import { moveEdge } from '../../../../core/accessibility/zones/editGrid';
import type { ReadingZone } from '../../../../core/accessibility/zones/readingZone';
import { moveZoneBy } from '../../../../core/accessibility/zones/readingZones';
import { columnEdges, rowEdges } from '../../../../core/accessibility/zones/tableGrid';
import type { Point } from '../../../../core/geometry/geometry';
import { resizeRect } from '../../../../core/placed/resizeRect';
import { documentState } from '../../../state/document/document';
import { changeZone, readingZonesOn } from '../../../state/readingZones';
import type { AppWindow } from '../../../window/appWindow';
import { followDrag } from '../../kit/gestures/followDrag';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { pageDrag } from '../../kit/placed/pageDrag';
import type { PlacedPress } from '../../kit/placed/placedEvents';

/** Of a zone, in points. */
export const LEAST_SIDE = 4;

/** `handle` is "resize", or names a limit of the table: "col 1". */
function dragged(zone: ReadingZone, [dx, dy]: Point, rotation: number, handle?: string): ReadingZone {
  if (!handle) return moveZoneBy(zone, dx, dy);
  if (handle === 'resize') return { ...zone, rect: resizeRect(zone.rect, [dx, dy], rotation, LEAST_SIDE) };
  const { rect, table } = zone;
  const [axis, index] = handle.split(' ');
  if (!table) return zone;
  const at = Number(index);
  // Edges are shares of the zone, so points are divided by its side: 8 points on a width of 80 add
  // 0.1. Rows count from the top while y grows upwards, hence the minus: a `dy` of -4 on a height
  // of 40 also adds 0.1.
  const moved =
    axis === 'col'
      ? moveEdge(table, 'col', at, (columnEdges(table)[at] ?? 0) + dx / (rect[2] - rect[0]))
      : moveEdge(table, 'row', at, (rowEdges(table)[at] ?? 0) - dy / (rect[3] - rect[1]));
  // An edge that did not move gives back the same zone.
  return moved === table ? zone : { ...zone, table: moved };
}

/** `show` gets the zone as it would be, and null once it is over. */
export function dragZone(
  app: AppWindow,
  frame: PageFrame,
  { press, layer, id, handle, click }: PlacedPress,
  show: (zone: ReadingZone | null) => void,
) {
  const { page, rotation } = frame;
  const zone = readingZonesOn(page.id)(app.get(documentState)).find(zone => zone.id === id);
  if (!zone) return;
  const drag = pageDrag(frame, layer, press, {
    move: by => show(dragged(zone, by, rotation, handle)),
    end(by) {
      show(null);
      // Applied to the zone as it is now, not to the one read at the press. Without an offset
      // nothing is written.
      if (by) changeZone(app, page.id, id, zone => dragged(zone, by, rotation, handle));
    },
    click,
  });
  followDrag(press, drag);
}
