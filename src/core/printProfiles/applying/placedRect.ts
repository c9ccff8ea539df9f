import { stampRect } from '../../batch/stamp';
import type { Position } from '../../decorations/position';
import type { Rect } from '../../document/geometry';
import type { Placement } from '../printProfile';

/** Between a stamp or a logo and the edges of the page as it is shown, in points. */
export const MARGIN = 24;

export const POSITIONS: Readonly<Record<Placement, Position>> = {
  'top-left': 'tl',
  'top-center': 'tc',
  'top-right': 'tr',
  center: 'mc',
  'bottom-left': 'bl',
  'bottom-center': 'bc',
  'bottom-right': 'br',
};

/** Where a box lies on a page that is seen through `view`, turned by `rotation`. Its size and margin are as seen. */
export const placedRect = (
  view: Rect,
  rotation: number,
  placement: Placement,
  width: number,
  height: number,
  margin = MARGIN,
): Rect => stampRect(view, rotation, { width, height }, POSITIONS[placement], margin);
