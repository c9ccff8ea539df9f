import { useCallback, useState } from 'react';
import { type PageLayout, pagesBetween } from '../../../core/viewer/pageLayout';

/** So far beyond the view pages are drawn, and have their layers. */
const NEAR_PX = 400;

type Span = readonly [first: number, last: number];

export const isWithin = (index: number, [first, last]: Span) => index >= first && index <= last;

/**
 * Of a long list of pages only some are in the page: those `near` the view, and more `around` them, since the browser
 * scrolls ahead of the script. Call `follow` after each scroll and each new layout.
 */
export function useNearPages() {
  const [spans, setSpans] = useState<{ near: Span; around: Span }>({ near: [0, -1], around: [0, -1] });
  const follow = useCallback((layout: PageLayout, { scrollTop, clientHeight }: Element) => {
    const within = (margin: number) => pagesBetween(layout, scrollTop - margin, scrollTop + clientHeight + margin);
    const next = { near: within(NEAR_PX), around: within(NEAR_PX + clientHeight) };
    setSpans(last => (JSON.stringify(last) === JSON.stringify(next) ? last : next));
  }, []);
  return { ...spans, follow };
}
