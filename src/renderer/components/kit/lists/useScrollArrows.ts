import { type RefObject, useCallback, useLayoutEffect, useState } from 'react';

export type Scrolling = ReturnType<typeof useScrollArrows>;

/**
 * Scrolls a row that may be wider than its place and has no scroll bar. `more` says at which ends something is hidden.
 * `active` is the selector of the item that stays in view when sizes change.
 */
export function useScrollArrows(list: RefObject<HTMLElement | null>, shown = true, active?: string) {
  const [left, setLeft] = useState(false);
  const [right, setRight] = useState(false);

  const reveal = useCallback(
    (item: Element | null) => {
      const row = list.current;
      if (!row || item?.parentElement !== row) return;
      const [inner, outer] = [item.getBoundingClientRect(), row.getBoundingClientRect()];
      // The arrows lie over the ends of the row.
      const margin = Number.parseFloat(getComputedStyle(row).scrollPaddingLeft) || 0;
      const [before, beyond] = [outer.left + margin - inner.left, inner.right - outer.right + margin];
      if (before > 0) row.scrollLeft -= before;
      else if (beyond > 0) row.scrollLeft += beyond;
    },
    [list],
  );

  useLayoutEffect(() => {
    const row = list.current;
    if (!shown || !row) return;
    const measure = () => {
      setLeft(row.scrollLeft > 1);
      setRight(row.scrollLeft + row.clientWidth < row.scrollWidth - 1);
    };
    const sizes = new ResizeObserver(() => {
      if (active) reveal(row.querySelector(active));
      measure();
    });
    const observe = () => {
      sizes.disconnect();
      // Told also where only the space around an item changes.
      for (const element of [row, ...row.children]) sizes.observe(element, { box: 'border-box' });
      measure();
    };
    const items = new MutationObserver(observe);
    const turn = (wheel: WheelEvent) => {
      if (row.scrollWidth <= row.clientWidth) return;
      wheel.preventDefault();
      row.scrollLeft += Math.abs(wheel.deltaX) > Math.abs(wheel.deltaY) ? wheel.deltaX : wheel.deltaY;
    };

    observe();
    items.observe(row, { childList: true });
    row.addEventListener('scroll', measure);
    row.addEventListener('wheel', turn, { passive: false });
    return () => {
      sizes.disconnect();
      items.disconnect();
      row.removeEventListener('scroll', measure);
      row.removeEventListener('wheel', turn);
    };
  }, [list, shown, active, reveal]);

  const scroll = (direction: 1 | -1) =>
    list.current?.scrollBy({ left: direction * Math.max(120, 0.6 * list.current.clientWidth), behavior: 'smooth' });

  return { more: { left, right }, reveal, scroll };
}
