import './viewAids.css';
import { type PointerEvent as ReactPointerEvent, useEffect, useRef } from 'react';
import { nextUnit, UNIT_SHORT, type Unit } from '../../../core/geometry/lengths';
import { boxAt } from '../../../core/viewer/pageLayout';
import type { Guide } from '../../../core/viewer/viewAids';
import { t } from '../../i18n';
import { themeState } from '../../state/frame/themes';
import { currentBox, spotOf, unitAt, type View, viewBox } from '../../state/viewer/view';
import { setMeasureUnit, viewAids } from '../../state/viewer/viewAids';
import { useAppWindow, useSlice } from '../../window/hooks';
import { oncePerFrame } from '../kit/gestures/oncePerFrame';
import { drawRuler } from './drawRuler';
import { startGuideDrag } from './guideDrag';
import { unitInText } from './unitInText';

/** Along the top and the left of a view. They measure the page under the pointer, or else the current one. */
export function Rulers({ view, withGuides = true }: { view: View; withGuides?: boolean }) {
  const app = useAppWindow();
  const unit = useSlice(viewAids, aids => aids.unit);
  const [top, left] = [useRef<HTMLCanvasElement>(null), useRef<HTMLCanvasElement>(null)];
  const redraw = useRef<() => void>(null);

  useEffect(() => {
    if (!top.current || !left.current) return;
    const rulers = followView(view, top.current, left.current, unit);
    redraw.current = rulers.redraw;
    return rulers.stop;
  }, [view, unit, top, left]);
  // With every new layout, and every new theme.
  useSlice(themeState);
  useEffect(() => redraw.current?.());

  const pull = (axis: Guide['axis']) => (press: ReactPointerEvent) => {
    if (press.button !== 0 || !withGuides || !app.get(viewAids).guides) return;
    press.preventDefault();
    startGuideDrag(app, axis, undefined, press);
  };

  return (
    <>
      <button
        type="button"
        className="ruler-corner"
        title={t('Unité des règles : {toLowerCase} (cliquer pour changer)', { toLowerCase: unitInText(unit) })}
        onClick={() => setMeasureUnit(nextUnit(unit))}
      >
        {UNIT_SHORT[unit]}
      </button>
      <canvas
        ref={top}
        className="ruler ruler-top"
        title={withGuides ? t('Faites glisser vers la page pour poser un repère horizontal') : undefined}
        onPointerDown={pull('h')}
      />
      <canvas
        ref={left}
        className="ruler ruler-left"
        title={withGuides ? t('Faites glisser vers la page pour poser un repère vertical') : undefined}
        onPointerDown={pull('v')}
      />
    </>
  );
}

function followView(view: View, top: HTMLCanvasElement, left: HTMLCanvasElement, unit: Unit) {
  let tracked: number | undefined;
  let pointer: PointerEvent | undefined;
  let dragged: Element | undefined;

  const redraw = oncePerFrame(() => {
    const page = boxAt(view.inputs.layout, tracked ?? -1) ?? currentBox(view);
    const scale = view.inputs.scale / unitAt(view, page?.index);
    const scrolled = viewBox(view);
    const [x, y] = pointer ? spotOf(view, pointer) : [];
    const extent = dragged?.isConnected ? dragged.getBoundingClientRect() : undefined;
    const [extentX = 0, extentY = 0] = extent ? spotOf(view, { clientX: extent.x, clientY: extent.y }) : [];
    drawRuler(top, {
      isVertical: false,
      unit,
      scale,
      page: page && [page.left - scrolled.left, page.width],
      dragged: extent && [extentX, extent.width],
      pointer: x,
    });
    drawRuler(left, {
      isVertical: true,
      unit,
      scale,
      page: page && [page.top - scrolled.top, page.height],
      dragged: extent && [extentY, extent.height],
      pointer: y,
    });
  });

  const listening = new AbortController();
  function on<Type extends keyof HTMLElementEventMap>(
    target: EventTarget,
    type: Type,
    note: (event: HTMLElementEventMap[Type]) => unknown,
  ) {
    const listener = (event: Event) => {
      note(event as HTMLElementEventMap[Type]);
      redraw();
    };
    target.addEventListener(type, listener, {
      capture: type !== 'pointerleave',
      passive: true,
      signal: listening.signal,
    });
  }
  const pageOf = (element?: EventTarget | null) => (element as Element | null)?.closest<HTMLElement>('.viewer-page');

  on(view.element, 'scroll', () => {
    const under = pointer && pageOf(document.elementFromPoint(pointer.clientX, pointer.clientY));
    tracked = under ? Number(under.dataset.index) : undefined;
  });
  on(view.element, 'pointermove', event => {
    pointer = event;
    tracked = Number(pageOf(event.target)?.dataset.index ?? tracked ?? -1);
  });
  on(view.element, 'pointerleave', () => (pointer = undefined));
  on(
    view.element,
    'pointerdown',
    ({ button, target }) => (dragged = button === 0 ? placedElement(target, pageOf(target)) : undefined),
  );
  on(window, 'pointerup', () => (dragged = undefined));
  const resizes = new ResizeObserver(() => redraw());
  resizes.observe(view.element);

  function stop() {
    listening.abort();
    resizes.disconnect();
    redraw.cancel();
  }
  return { redraw, stop };
}

/** What a press on a page may drag: the nearest element that has a place of its own and is not the whole page. */
function placedElement(pressed: EventTarget | null, page?: HTMLElement | null) {
  if (!page) return undefined;
  for (let element = pressed as HTMLElement | null; element && element !== page; element = element.parentElement) {
    const { width, height } = element.getBoundingClientRect();
    const isPart = width < 0.95 * page.offsetWidth || height < 0.95 * page.offsetHeight;
    if ((element.style.left || element.style.top) && width > 2 && height > 2 && isPart) return element;
  }
  return undefined;
}
