import type { Rect } from '../../../../core/geometry/geometry';
import { viewRoom } from '../../../state/viewer/viewer';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** How far to the right of a page there is room for a window, in its pixels. It may be larger than the view. */
export function useRoomBeside({ width }: PageFrame) {
  const room = useSlice(viewRoom, ({ available }) => available.width);
  return width + Math.max((room - width) / 2, 0);
}

/** The left edge of a window to the right of a comment, or to its left where it would be out of view. */
export function besideComment([left, , right]: Rect, width: number, gap: number, room: number) {
  const isInView = right + gap + width <= room;
  return isInView ? right + gap : Math.max(left - gap - width, 0);
}
