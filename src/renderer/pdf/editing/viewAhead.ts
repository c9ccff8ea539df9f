import { useEffect } from 'react';
import type { PageRef } from '../../../core/document/pageRef';
import { editsContent } from '../../../core/pageObjects/contentEdits';
import type { Off } from '../../../shared/signal';
import { holdPage } from '../drawing/holdPage';
import { readAhead } from '../drawing/readAhead';
import type { DocumentSource } from '../opening/source';
import type { PageView } from './pageView';
import { dropPreview, previewOf, previewsMade } from './previews';

/** Who types faster would only keep the worker busy. */
const PAUSE_MS = 200;

/** The last view that was made ahead. */
let latest: PageView | undefined;

/**
 * For a page as it would be if the typing ended now: at each pause its preview is made and read, so that it only needs to
 * be drawn in the end.
 */
export function useViewAhead(page: PageRef, source: DocumentSource) {
  useEffect(() => {
    if (!editsContent(page)) return;
    let isOver = false;
    let letGo: Off | undefined;
    async function prepare() {
      await previewsMade(source, page.pageIndex);
      if (isOver) return;
      const view = await previewOf(page, source);
      if (latest && latest !== view) dropPreview(latest);
      latest = view;
      if (isOver) return;
      letGo = holdPage(view);
      await readAhead(view);
    }
    // Who shows the page in the end tells what is wrong.
    const pause = setTimeout(() => void prepare().catch(() => {}), PAUSE_MS);
    return () => {
      isOver = true;
      clearTimeout(pause);
      letGo?.();
    };
  }, [page, source]);
}
