// The tools that move the view and change nothing. They have the pointer before the layers of the pages.
import { invertMatrix, normalizeRect, type Point, type Rect, transformRect } from '../../../core/geometry/geometry';
import { type Box, boxOfRect, pageAt } from '../../../core/viewer/pageLayout';
import { clamp } from '../../../shared/clamp';
import type { Off } from '../../../shared/signal';
import type { Tool } from '../../state/tools';
import { contentPoint, currentBox, spotOf, transformOf, type View, viewBox } from '../../state/viewer/view';
import type { ViewerHandle } from '../../state/viewer/viewer';
import { followPointer } from '../kit/gestures/followPointer';
import { oncePerFrame } from '../kit/gestures/oncePerFrame';
import { anchorUnder, askForZoom, zoomToScreenBox } from './viewZoom';

/**
 * What a gesture is given when it starts. The gestures keep no state here, so what lasts through
 * one drag lives in the closure made at the press.
 */
export interface ToolSetting {
  view: View;
  handle: ViewerHandle;
  /** The box that is being drawn, in the view. */
  showZoomBox(box: Box | null): void;
  /**
   * The rectangle is in the page's own coordinates, not in pixels of the view.
   */
  onLoupe(index: number, rect: Rect): void;
}

/** Begins at a spot of the view. */
type Gesture = (setting: ToolSetting, start: Point) => Parameters<typeof followPointer>[1];

/**
 * How far the pointer may stray in a hand gesture and still click: exactly 4 px is a click, 3
 * across and 4 down (5 px) is a drag.
 */
const CLICK_WITHIN_PX = 4;
const LEAST_ZOOM_BOX_PX = 6;
const CLICK_ZOOM = 1.25;
const LOUPE_FRAME = { width: 180, height: 110 };

/**
 * The scroll position is read once, at the press, and each move scrolls to that position less the
 * whole offset so far. Pressed at top 500 and dragged 30 down, the view goes to 470, with no error
 * adding up from move to move.
 */
const hand: Gesture = ({ view, handle }) => {
  const { left, top, height } = viewBox(view);
  let hasMoved = false;
  return {
    move(_, dx, dy) {
      // Once set it stays set, so a drag that comes back to its start does not end as a click.
      hasMoved ||= Math.hypot(dx, dy) > CLICK_WITHIN_PX;
      view.element.scrollTo(left - dx, top - dy);
    },
    end(release) {
      const { handClick, shownPages, onPageStep, pages } = view.inputs;
      // Without a release event the gesture was broken off, which must not count as a click.
      if (!release || hasMoved) return;
      if (handClick === 'scroll') view.element.scrollBy({ top: 0.9 * height, behavior: 'smooth' });
      if (handClick !== 'next') return;
      // Page by page, the step is left to whoever gave the inputs. Otherwise the view scrolls to
      // the page after the current one and stops at the last.
      if (shownPages) onPageStep?.(1);
      else handle.scrollToPage(Math.min((currentBox(view)?.index ?? 0) + 1, pages.length - 1));
    },
  };
};

const zoom: Gesture = ({ view, showZoomBox }, start) => {
  const boxTo = (event: PointerEvent) => boxOfRect(normalizeRect(...start, ...spotOf(view, event)));
  return {
    move: event => showZoomBox(boxTo(event)),
    end(release) {
      showZoomBox(null);
      if (!release) return;
      const box = boxTo(release);
      // The shorter side decides: a box of 200 by 5 is still a click and zooms around the point of
      // release.
      if (Math.min(box.width, box.height) >= LEAST_ZOOM_BOX_PX) return zoomToScreenBox(view, box);
      const anchor = anchorUnder(view, spotOf(view, release));
      // The key counts at the release, not at the press. The factors 1.25 and 0.8 undo each other,
      // as long as the scale stays within its bounds.
      const factor = release.ctrlKey || release.altKey ? 1 / CLICK_ZOOM : CLICK_ZOOM;
      if (anchor) askForZoom(view, view.inputs.scale * factor, anchor);
    },
  };
};

/**
 * Scale and anchor are those of the press, so the zoom depends on the whole distance and not on
 * the number of moves. 100 px up asks for about 1.82 times the first scale, 100 px down for about
 * 0.55 times.
 */
const zoomDrag: Gesture = ({ view }, start) => {
  const { scale } = view.inputs;
  const anchor = anchorUnder(view, start);
  const zoomBy = oncePerFrame((dy: number) => anchor && askForZoom(view, scale * Math.exp(-0.006 * dy), anchor));
  return { move: (_event, _dx, dy) => zoomBy(dy) };
};

/**
 * The first rectangle is shown at the press itself, before the pointer moves.
 */
const loupe: Gesture = (setting, start) => {
  placeLoupe(setting, start);
  return { move: event => placeLoupe(setting, spotOf(setting.view, event)) };
};

/**
 * The frame is centred on the pointer but held within the page: 50 px from the left edge of a page
 * 600 wide, 50 - 90 gives -40, so the frame runs from 0 to 180. Away from a page, the last
 * rectangle stays.
 */
function placeLoupe({ view, onLoupe }: ToolSetting, spot: Point) {
  const [x, y] = contentPoint(view, spot);
  const box = pageAt(view.inputs.layout, [x, y]);
  const transform = box && transformOf(view, box.index);
  if (!transform) return;
  const { width, height } = LOUPE_FRAME;
  const left = clamp(x - box.left - width / 2, 0, box.width - width);
  const top = clamp(y - box.top - height / 2, 0, box.height - height);
  onLoupe(box.index, transformRect(invertMatrix(transform), [left, top, left + width, top + height]));
}

/**
 * A tool without an entry has no gesture for the view, so a lookup can give undefined.
 */
export const VIEW_TOOLS: { readonly [Name in Tool]?: Gesture } = { hand, zoom, zoomDrag, loupe };

/**
 * Listens in the capture phase, so that a press reaches the tool before the layers within the
 * view. The returned function stops the listening and also ends a gesture under way.
 */
export function followViewTool(setting: ToolSetting, gesture: Gesture): Off {
  const { view } = setting;
  const listening = new AbortController();
  let endGesture: Off | undefined;
  const isOnGuide = ({ target }: Event) => target instanceof Element && !!target.closest('.guide-grip');

  function press(event: PointerEvent) {
    const [x, y] = spotOf(view, event);
    // The client size leaves out the scroll bars: a spot beyond it lies on one, and the browser
    // has to get that press.
    const isOnScrollBar = x >= view.element.clientWidth || y >= view.element.clientHeight;
    if (event.button !== 0 || isOnScrollBar || isOnGuide(event)) return;
    event.preventDefault();
    event.stopPropagation();
    view.element.setPointerCapture(event.pointerId);
    // Focus must not scroll the view: the hand reads its starting position just after this.
    view.element.focus({ preventScroll: true });
    // Ends the gesture before, so that two never drive the view at once.
    endGesture?.();
    endGesture = followPointer(event, gesture(setting, [x, y]));
  }
  // A click still follows the press and would reach the links or layers of the page. Guide grips
  // keep theirs.
  const swallow = (event: Event) => isOnGuide(event) || event.stopPropagation();

  const options = { capture: true, signal: listening.signal };
  view.element.addEventListener('pointerdown', press, options);
  view.element.addEventListener('click', swallow, options);
  view.element.addEventListener('dblclick', swallow, options);
  return () => {
    listening.abort();
    endGesture?.();
  };
}
