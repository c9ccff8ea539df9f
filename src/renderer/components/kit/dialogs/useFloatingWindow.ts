import './floatingWindow.css';
import { type KeyboardEvent, type PointerEvent, useLayoutEffect, useRef } from 'react';
import { keepInView } from '../../../../core/viewer/floatingPlacement';
import { followPointer } from '../gestures/followPointer';
import { focusedElement } from '../keys/focus';

function placeWindow(element: HTMLElement, wantedX: number, wantedY: number) {
  const box = element.getBoundingClientRect();
  const { x, y } = keepInView(wantedX, wantedY, box, { width: innerWidth, height: innerHeight });
  if (Math.abs(x - box.x) < 0.5 && Math.abs(y - box.y) < 0.5) return;
  Object.assign(element.style, {
    left: `${Math.round(x)}px`,
    top: `${Math.round(y)}px`,
    right: 'auto',
    bottom: 'auto',
  });
}

/**
 * For a small window over the document: moved by its title bar, always whole in view, and closed by Escape. One that comes by
 * itself leaves the keyboard where it is.
 */
export function useFloatingWindow(onClose: () => void, comesByItself = false) {
  const ref = useRef<HTMLDivElement>(null);
  /** The user has moved it by hand. */
  const dragged = useRef(false);
  const place = (x: number, y: number) => ref.current && placeWindow(ref.current, x, y);

  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const opener = focusedElement();
    if (!comesByItself) element.focus({ preventScroll: true });
    const resizes = new ResizeObserver(() => {
      const { x, y } = element.getBoundingClientRect();
      placeWindow(element, x, y);
    });
    resizes.observe(element);
    resizes.observe(document.documentElement);
    return () => {
      resizes.disconnect();
      if (element.contains(document.activeElement)) opener?.focus({ preventScroll: true });
    };
  }, [comesByItself]);

  function grab(press: PointerEvent) {
    if (!ref.current || press.button !== 0 || (press.target as Element).closest('button, select, input')) return;
    const { x, y } = ref.current.getBoundingClientRect();
    press.currentTarget.setPointerCapture(press.pointerId);
    dragged.current = true;
    followPointer(press, { move: (_, dx, dy) => place(x + dx, y + dy) });
  }

  function onKeyDown(press: KeyboardEvent) {
    if (press.key !== 'Escape') return;
    press.stopPropagation();
    onClose();
  }

  return { ref, frame: { ref, tabIndex: -1, onKeyDown }, grip: { onPointerDown: grab }, place, dragged };
}
