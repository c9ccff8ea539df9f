/*
 * Carries out the commands that bring a page, a point or a rectangle into view. Plain moves go
 * through one function, which notes the place being left, scrolls if the page is laid out or else
 * leaves the destination on the view, and then reports the page. Destinations are functions of the
 * page's box, so they are worked out only on arrival. Commands that change the scale ask for it
 * through the zoom helpers. The history of places belongs to the handle and starts empty with it.
 */
import { positionOfSourcePage } from '../../../core/document/pageList';
import { applyMatrix, invertMatrix, type Point, type Rect, transformRect } from '../../../core/geometry/geometry';
import { boxAt, boxOfRect } from '../../../core/viewer/pageLayout';
import { createViewHistory, type Spot } from '../../../core/viewer/viewHistory';
import {
  arrive,
  currentBox,
  type Destination,
  pageTop,
  readingSpot,
  transformOf,
  type View,
  viewBox,
} from '../../state/viewer/view';
import type { ViewerHandle } from '../../state/viewer/viewer';
import { askForZoom, zoomToScreenBox } from './viewZoom';

/** What a link leads to lies so far below the edge. */
const ABOVE_TARGET = 8;

export function createViewerHandle(view: View): ViewerHandle {
  const history = createViewHistory();

  // The point of the current page at the upper edge of the view, in the page's coordinates, so
  // that it holds at another scale. With the view at 1500 and the page at 1200, y is 300; where
  // the page begins below the edge, it is 0.
  function viewSpot(): Spot | undefined {
    const box = currentBox(view);
    const transform = box && transformOf(view, box.index);
    if (!transform) return undefined;
    const y = Math.max(0, view.element.scrollTop - box.top);
    return { index: box.index, point: applyMatrix(invertMatrix(transform), [0, y]) };
  }

  // A quiet move leaves no entry in the history.
  function move(index: number, to: Destination, quiet = false) {
    const { pages, layout, onCurrentPage } = view.inputs;
    // A document that is just opening has its pages in the next layout.
    if (pages.length > 0 && !pages[index]) return;
    // Has to be read before arriving, which scrolls: afterwards it would be the new place.
    const left = !quiet && viewSpot();
    if (left) history.record(left);
    const box = boxAt(layout, index);
    // A move that can be made at once also clears an older one that still waits for its layout.
    view.moving = box ? undefined : { index, to };
    if (box) arrive(view, box, to);
    onCurrentPage?.(index);
  }

  /** The place is worked out on arrival: the scale may be another by then. */
  const toPoint =
    (point: Point, above: number): Destination =>
    box => {
      // Without a transform y is 0, which leads to the top of the page.
      const transform = transformOf(view, box.index);
      const y = transform ? applyMatrix(transform, point)[1] : 0;
      // A page may have taken the place of a longer one.
      return y < 1 || y > box.height + 1 ? pageTop(box) : { top: box.top + Math.min(y, box.height) - above };
    };

  const showPage = (index: number, point?: Point | null, quiet = false) =>
    move(index, point ? toPoint(point, ABOVE_TARGET) : pageTop, quiet);

  // Quiet, because the history has already taken the step: recording it again would add an entry
  // for each way back. The spot was taken at the very edge, so nothing is left above it.
  function step(direction: 'back' | 'forward') {
    const spot = history.step(direction, viewSpot(), view.inputs.pages.length);
    if (spot) move(spot.index, toPoint(spot.point, 0), true);
    return !!spot;
  }

  /** From the corner of its page. */
  function shownRect(index: number, rect: Rect) {
    const transform = transformOf(view, index);
    return boxOfRect(transform ? transformRect(transform, rect) : [0, 0, 0, 0]);
  }

  // The fractions run from 0 to 1 across the page's box.
  const panTo = (index: number, fx: number, fy: number) =>
    move(index, box => ({ left: box.left + fx * box.width, top: box.top + fy * box.height }), true);

  return {
    showPage,
    viewSpot,
    panTo,
    scrollToPage: index => showPage(index),
    viewBack: () => step('back'),
    viewForward: () => step('forward'),

    // Gives the page number counted from one, or undefined once the missing target has been
    // reported.
    showTarget(sourceId, { pageIndex, point }) {
      const index = positionOfSourcePage(view.inputs.pages, sourceId, pageIndex);
      if (index < 0) return void view.inputs.onMissingTarget?.();
      showPage(index, point);
      return index + 1;
    },

    scrollToRect: (index, rect) =>
      move(index, box => {
        // Measured on arrival, at the scale of that moment. For a page at 1000, a rectangle 200
        // below its top and a reading spot at 50, the view scrolls to 1150.
        const [{ left, top }, [x, y]] = [shownRect(index, rect), readingSpot(view)];
        return { left: box.left + left - x, top: box.top + top - y };
      }),

    zoomToRect(index, rect, widthOnly) {
      const box = boxAt(view.inputs.layout, index);
      if (!box) return;
      const [shown, { left, top }] = [shownRect(index, rect), viewBox(view)];
      // The helper expects a box in the view, so the scroll position is taken off: 1000 + 200 -
      // 900 gives 300.
      zoomToScreenBox(
        view,
        { ...shown, left: box.left + shown.left - left, top: box.top + shown.top - top },
        widthOnly,
      );
    },

    zoomFrame(index, fx, fy, factor) {
      const { layout, scale } = view.inputs;
      const box = boxAt(layout, index);
      if (!box) return;
      // Divided by the scale, as an anchor holds at any zoom: half of a box 1200 wide at scale 2
      // is 300. If the scale does not change, a pan does the work.
      const point: Point = [(fx * box.width) / scale, (fy * box.height) / scale];
      if (!askForZoom(view, scale * factor, { index, point, spot: [0, 0] })) panTo(index, fx, fy);
    },
  };
}
