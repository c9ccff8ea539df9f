import { type RefObject, useEffect, useState } from 'react';

/** The positions of the pages on which a text selection begins and ends. Their text must stay, however far they are. */
export function useSelectedSpan(view: RefObject<HTMLElement | null>): [first: number, last: number] {
  const [first, setFirst] = useState(0);
  const [last, setLast] = useState(-1);

  useEffect(() => {
    function follow() {
      const { anchorNode, focusNode } = getSelection() ?? {};
      const ends = [anchorNode, focusNode].flatMap(node => {
        const page = (node instanceof Element ? node : node?.parentElement)?.closest<HTMLElement>('.viewer-page');
        return page && view.current?.contains(page) ? Number(page.dataset.index) : [];
      });
      setFirst(Math.min(...ends));
      setLast(Math.max(...ends));
    }
    document.addEventListener('selectionchange', follow);
    return () => document.removeEventListener('selectionchange', follow);
  }, [view]);
  return [first, last];
}
