import { applyLinear, type Point } from '../../../../core/geometry/geometry';
import type { PageFrame } from './pageFrame';

/** As seen on the screen. */
const ARROWS: Readonly<Record<string, Point>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** In page space, what an arrow key moves by: a point, with Shift ten. Nothing for all other keys. */
export function arrowMove(
  { scale, toPage }: Pick<PageFrame, 'scale' | 'toPage'>,
  { key, shiftKey, ctrlKey, altKey }: Pick<KeyboardEvent, 'key' | 'shiftKey' | 'ctrlKey' | 'altKey'>,
): Point | undefined {
  const arrow = ARROWS[key];
  if (!arrow || ctrlKey || altKey) return undefined;
  const pixels = scale * (shiftKey ? 10 : 1);
  return applyLinear(toPage, [arrow[0] * pixels, arrow[1] * pixels]);
}
