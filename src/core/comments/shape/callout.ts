// The leader of a callout, from the frame of its text to what it points at.
import type { Point, Rect } from '../../geometry/geometry';
import type { Callout } from '../annotation';

/** In points. */
const LONGEST_KNEE = 18;

/** From the frame's edge to its text. */
export const calloutInset = (width: number) => 4 + width;

/** Where the leader leaves the frame: the middle of the side that faces the tip. A tip in the frame has no leader. */
export function calloutAttach([x1, y1, x2, y2]: Rect, [x, y]: Point): Point | undefined {
  if (x >= x1 && x <= x2 && y >= y1 && y <= y2) return undefined;
  const middle: Point = [(x1 + x2) / 2, (y1 + y2) / 2];
  const dx = (x - middle[0]) / Math.max(1, x2 - x1);
  const dy = (y - middle[1]) / Math.max(1, y2 - y1);
  if (Math.abs(dx) >= Math.abs(dy)) return [dx < 0 ? x1 : x2, middle[1]];
  return [middle[0], dy < 0 ? y1 : y2];
}

/** From the frame to the tip. */
export function calloutLeader({ rect, tip, knee }: Pick<Callout, 'rect' | 'tip' | 'knee'>): Point[] | undefined {
  const attach = calloutAttach(rect, tip);
  if (!attach) return undefined;
  if (!knee) return [attach, tip];
  const distance = tip[0] - attach[0];
  const level = Math.min(LONGEST_KNEE, Math.abs(distance) / 2);
  return [attach, [attach[0] + (distance < 0 ? -level : level), attach[1]], tip];
}
