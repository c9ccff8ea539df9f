import { useLayoutEffect, useRef, useState } from 'react';

// All in pixels of the window.
interface Size {
  width: number;
  height: number;
}

const MARGIN = 4;
/** Between a button and its menu. */
const GAP = 2;

const keep = (at: number, size: number, room: number) => Math.max(MARGIN, Math.min(at, room - size - MARGIN));

/** At a point, or ending there when `above`; pushed in where it would leave the window. */
export const menuAt = (x: number, y: number, menu: Size, room: Size, above = false) => ({
  left: keep(x, menu.width, room.width),
  top: keep(above ? y - menu.height : y, menu.height, room.height),
});

/**
 * Under a button, else above it, or the other way round with `above`; where it fits on neither side, on the larger one,
 * scrolling within `maxHeight`.
 */
export function menuBelow(
  button: { left: number; top: number; bottom: number },
  menu: Size,
  room: Size,
  above = false,
) {
  const left = keep(button.left, menu.width, room.width);
  const below = button.bottom + GAP;
  const roomBelow = room.height - MARGIN - below;
  const roomAbove = button.top - GAP - MARGIN;
  const isAbove = above && menu.height <= roomAbove;
  if (menu.height <= roomBelow && !isAbove) return { left, top: below, maxHeight: null };
  if (menu.height <= roomAbove) return { left, top: button.top - GAP - menu.height, maxHeight: null };
  if (roomBelow >= roomAbove) return { left, top: below, maxHeight: Math.max(0, roomBelow) };
  return { left, top: MARGIN, maxHeight: Math.max(0, roomAbove) };
}

/** Puts a menu that is fixed in the window under its button, or `above` it. With `toRight` their right edges meet. */
export function fitMenu(menu: HTMLElement, button: Element, { toRight = false, above = false } = {}) {
  const { left, right, top, bottom } = button.getBoundingClientRect();
  const place = () => {
    const size = menu.getBoundingClientRect();
    const at = { left: toRight ? right - size.width : left, top, bottom };
    return menuBelow(at, size, { width: innerWidth, height: innerHeight }, above);
  };
  Object.assign(menu.style, { left: '0', top: '0', maxHeight: 'none' });
  const { left: start, top: upper, maxHeight } = place();
  if (maxHeight !== null) menu.style.maxHeight = `${maxHeight}px`;
  // A scroll bar may have widened it.
  Object.assign(menu.style, { left: `${maxHeight === null ? start : place().left}px`, top: `${upper}px` });
}

/** Measures the menu that gets `ref`, once for each point and before it is painted. */
export function useMenuPlacement(x: number, y: number, above = false) {
  const ref = useRef<HTMLDivElement>(null);
  const [at, setAt] = useState({ left: x, top: y });

  useLayoutEffect(() => {
    if (!ref.current) return;
    const { style } = ref.current;
    const { left, top } = style;
    // Near an edge it would be squeezed.
    Object.assign(style, { left: '0', top: '0' });
    const size = ref.current.getBoundingClientRect();
    Object.assign(style, { left, top });
    setAt(menuAt(x, y, size, { width: innerWidth, height: innerHeight }, above));
  }, [x, y, above]);

  return { ref, at };
}
