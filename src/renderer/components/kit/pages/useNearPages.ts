import { useCallback, useState } from 'react';
import { type PageLayout, pagesBetween } from '../../../../core/viewer/pageLayout';

/** How far beyond the view pages are drawn, and have their layers. */
const NEAR_PX = 400;

type Span = readonly [first: number, last: number];

export const isWithin = (index: number, [first, last]: Span) => index >= first && index <= last;

/** The first page need not wait until the view has been measured with it. */
const AT_START = { near: [0, 0], around: [0, 0] } as const;

/**
 * Of a long list of pages only some are in the page: those `near` the view, and more `around` them, since the browser
 * scrolls ahead of the script. Call `follow` after each scroll and each new layout.
 */
export function useNearPages() {
  const [spans, setSpans] = useState<{ near: Span; around: Span }>(AT_START);
  const follow = useCallback((layout: PageLayout, { scrollTop, clientHeight }: Element) => {
    const within = (margin: number) => pagesBetween(layout, scrollTop - margin, scrollTop + clientHeight + margin);
    const next =
      layout.boxes.length === 0 ? AT_START : { near: within(NEAR_PX), around: within(NEAR_PX + clientHeight) };
    setSpans(last => (JSON.stringify(last) === JSON.stringify(next) ? last : next));
  }, []);
  return { ...spans, follow };
}
