import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react';
import type { PageLayout } from '../../../../core/viewer/pageLayout';
import { clamp } from '../../../../shared/clamp';
import { isWithin, useNearPages } from '../../kit/pages/useNearPages';

/**
 * A long list in which the arrows go from item to item: those around its view are in the page, and the `current` one,
 * which Tab reaches. With `shows` that one always comes into view; else only when keys lead there.
 */
export function useNearItems(list: RefObject<HTMLElement | null>, layout: PageLayout, current: number, shows: boolean) {
  const { near, around, follow } = useNearPages();
  /** What gets the focus in the next current item. */
  const awaited = useRef('');

  const followList = useEffectEvent(() => list.current && follow(layout, list.current));
  const showCurrent = useEffectEvent(() => {
    const [item, scroller, control] = [layout.boxes[current], list.current, awaited.current];
    awaited.current = '';
    if (!item || !scroller || !(shows || control)) return;
    scroller.scrollTop = clamp(scroller.scrollTop, item.rowBottom - scroller.clientHeight, item.top);
    if (control) scroller.querySelector<HTMLElement>(control)?.focus({ preventScroll: true });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another item is the current one
  useLayoutEffect(() => showCurrent(), [current]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with another layout or place other items are in view
  useLayoutEffect(() => void followList(), [layout, current]);
  useLayoutEffect(() => {
    const resizes = new ResizeObserver(() => {
      showCurrent();
      followList();
    });
    resizes.observe(list.current as HTMLElement);
    return () => resizes.disconnect();
  }, [list]);

  return {
    isThere: (index: number) => isWithin(index, around) || index === current,
    isNear: (index: number) => isWithin(index, near),
    onScroll: () => list.current && follow(layout, list.current),
    /** For a key that makes another item the current one: its `control` gets the focus. */
    focusNext(control: 'button' | 'input') {
      awaited.current = `${control}[tabindex="0"]`;
    },
  };
}
