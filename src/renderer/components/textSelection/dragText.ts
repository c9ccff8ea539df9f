import { nearestBox } from '../../../core/viewer/pageLayout';
import { clamp } from '../../../shared/clamp';
import type { Off } from '../../../shared/signal';
import type { Tool } from '../../state/tools';
import { followPointer } from '../kit/gestures/followPointer';
import { clearSelection, isOnText } from '../kit/pageText/selectedText';
import { placeNear, selectsText, type TextPlace } from '../kit/pageText/textPlace';

/** In pixels. Less is a click. */
const LEAST_DRAG = 4;

/** In full screen nothing lies beyond the view: its very edge scrolls too. */
const EDGE = 2;
const FASTEST_SCROLL = 40;

type Spot = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** A link is followed by a click, and its text is selected by a drag. */
const coversText = (target: EventTarget | null) => target instanceof Element && !!target.closest('.page-link');

/**
 * A drag on the page of this layer selects text, from the place nearest to the press to that nearest to the pointer. The
 * browser itself selects only from a letter on; it keeps the words and lines of a second and third click.
 */
export function dragText(layer: HTMLElement, toolInHand: () => Tool): Off {
  const sheet = layer.parentElement ?? layer;
  const listening = new AbortController();
  let stop: Off | undefined;

  function press(event: PointerEvent) {
    const { target, pointerType, button } = event;
    const isText = coversText(target) || (layer.contains(target as Node) && selectsText(layer, event, toolInHand()));
    stop = button === 0 && pointerType !== 'touch' && isText ? followDrag(layer, event) : undefined;
  }
  function choose(event: MouseEvent) {
    if (!stop) return;
    if (isOnText(event.target) && (event.detail > 1 || event.shiftKey)) return stop();
    event.preventDefault();
    if (event.shiftKey && extendTo(layer, event)) return stop();
    layer.closest<HTMLElement>('.viewer')?.focus({ preventScroll: true, focusVisible: false });
    clearSelection();
    const place = isOnText(event.target) && placeNear(layer, event);
    // From here a click with Shift selects.
    if (place) getSelection()?.collapse(...place);
  }

  sheet.addEventListener('pointerdown', press, { signal: listening.signal });
  sheet.addEventListener('mousedown', choose, { signal: listening.signal });
  return () => listening.abort();
}

function followDrag(layer: Element, press: PointerEvent): Off {
  const view = layer.closest('.viewer') ?? layer;
  let from: TextPlace | undefined;
  let scrolling = 0;

  function reach(spot: Spot) {
    const to = from?.[0].isConnected && placeUnder(view, spot, from);
    if (from && to) getSelection()?.setBaseAndExtent(...from, ...to);
  }
  function scrollTowards(spot: Spot) {
    cancelAnimationFrame(scrolling);
    const { left, top, right, bottom } = view.getBoundingClientRect();
    const beyond = (at: number, start: number, end: number) =>
      clamp((Math.min(at - start - EDGE, 0) + Math.max(at - end + EDGE, 0)) / 2, -FASTEST_SCROLL, FASTEST_SCROLL);
    const [x, y] = [beyond(spot.clientX, left, right), beyond(spot.clientY, top, bottom)];
    if (!x && !y) return;
    scrolling = requestAnimationFrame(() => {
      view.scrollBy(x, y);
      reach(spot);
      scrollTowards(spot);
    });
  }

  return followPointer(press, {
    move(event, dx, dy) {
      if (!from && Math.hypot(dx, dy) < LEAST_DRAG) return;
      from ??= placeNear(layer, press);
      if (!from) return;
      reach(event);
      scrollTowards(event);
    },
    end: () => cancelAnimationFrame(scrolling),
  });
}

/** Up to the text nearest to a click beside it; false when nothing on this page was chosen before. */
function extendTo(layer: Element, spot: Spot) {
  const chosen = getSelection();
  const to = layer.contains(chosen?.anchorNode ?? null) && placeNear(layer, spot);
  if (to) chosen?.extend(...to);
  return !!to;
}

/** On the nearest page that has text. */
function placeUnder(view: Element, spot: Spot, from: TextPlace) {
  const pages = Array.from(view.querySelectorAll('.text-select:has(span)'), layer => {
    const { left, top, width, height } = layer.getBoundingClientRect();
    return { layer, left, top, width, height };
  });
  const nearest = nearestBox(pages, [spot.clientX, spot.clientY]);
  return nearest && placeNear(nearest.layer, spot, from);
}
