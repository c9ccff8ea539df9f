// The view never sets the scale: it asks for one, and says which point is to stay where it is.
import type { Point } from '../../../core/geometry/geometry';
import { type Box, PAGE_GAP, pageAt } from '../../../core/viewer/pageLayout';
import { availableSize, boundScale, MIN_SCALE, sameScale, wheelFactor } from '../../../core/viewer/zoom';
import type { Off } from '../../../shared/signal';
import { type Anchor, anchorAt, contentPoint, spotOf, type View, viewBox } from '../../state/viewer/view';

/** Says whether that is another scale. */
export function askForZoom(view: View, wanted: number, anchor: Anchor): boolean {
  const { scale: present, onZoom } = view.inputs;
  const from = view.zooming?.scale ?? present;
  // A fit of a very large page lies below the bounds: zooming out must not enlarge it.
  const scale = wanted < from && from < MIN_SCALE ? from : boundScale(wanted);
  if (!onZoom || sameScale(scale, from)) return false;

  const zooming = { scale, anchor };
  view.zooming = zooming;
  onZoom(scale);
  // The window may have left the scale as it is.
  requestAnimationFrame(() => {
    if (view.zooming === zooming) view.zooming = undefined;
  });
  return true;
}

/** Of the page under a spot of the view, or of the nearest. */
export function anchorUnder(view: View, spot: Point) {
  const box = pageAt(view.inputs.layout, contentPoint(view, spot));
  return box && anchorAt(view, box, spot);
}

/** A box of the view fills the view, or its width. */
export function zoomToScreenBox(view: View, { left, top, width, height }: Box, widthOnly = false) {
  const { layout, scale } = view.inputs;
  const page = pageAt(layout, contentPoint(view, [left + width / 2, top + height / 2]));
  if (!page) return;
  const room = availableSize({ width: view.element.offsetWidth, height: view.element.offsetHeight });
  const ratio = Math.min(room.width / width, widthOnly ? Infinity : room.height / height);
  const anchor: Anchor = { ...anchorAt(view, page, [left, top]), spot: [PAGE_GAP, PAGE_GAP] };
  // At the end of the zoom the box is still brought into view.
  if (!askForZoom(view, scale * ratio, anchor)) view.element.scrollBy(left - PAGE_GAP, top - PAGE_GAP);
}

/** A notch is 100, however far the system scrolls for one. The small steps of a touchpad stay as they are. */
function zoomDelta({ deltaY, wheelDeltaY = 0 }: WheelEvent & { wheelDeltaY?: number }) {
  const notches = -wheelDeltaY / 120;
  return notches && Number.isInteger(notches) && Math.abs(deltaY) >= 30 ? 100 * notches : deltaY;
}

/** After a step to another page the wheel only scrolls for so long: one turn is many notches. */
const STEP_LOCK_MS = 350;

/** With Ctrl the wheel zooms. Page by page it goes on to the next page from the end of one. */
export function followWheel(view: View): Off {
  let lastStep = -Infinity;

  function turn(wheel: WheelEvent) {
    const { scale, shownPages, onPageStep } = view.inputs;
    if (wheel.ctrlKey) {
      wheel.preventDefault();
      // Notches that come before the next layout add up, around the point of the first.
      const anchor = view.zooming?.anchor ?? anchorUnder(view, spotOf(view, wheel));
      if (anchor) askForZoom(view, (view.zooming?.scale ?? scale) * wheelFactor(zoomDelta(wheel)), anchor);
      return;
    }
    if (!shownPages || !onPageStep || wheel.shiftKey || wheel.timeStamp - lastStep < STEP_LOCK_MS) return;
    const { top, height } = viewBox(view);
    const isAtEnd = wheel.deltaY > 0 ? top + height >= view.element.scrollHeight - 2 : top <= 1;
    if (!isAtEnd || Math.abs(wheel.deltaY) <= Math.abs(wheel.deltaX)) return;
    wheel.preventDefault();
    lastStep = wheel.timeStamp;
    onPageStep(wheel.deltaY > 0 ? 1 : -1);
  }

  view.element.addEventListener('wheel', turn, { passive: false });
  return () => view.element.removeEventListener('wheel', turn);
}
