import { use, useEffect, useEffectEvent } from 'react';
import type { LayerProps } from '../../../layers';
import { pageViewFor } from '../../../pdf/editing/pageView';
import { PicturedFile } from '../pages/PageCanvas';
import { whenFound } from '../whenFound';

/**
 * For a layer that shows in advance what has been done to the page's own content: calls `drop` once the page's picture
 * shows it, or can't show it. Only while the layer `waits` for that.
 */
export function useOncePictured({ page, source }: LayerProps, waits: boolean, drop: () => void) {
  const pictured = use(PicturedFile);
  const dropNow = useEffectEvent(drop);
  useEffect(() => {
    if (!waits) return;
    const shown = pageViewFor(page, source).then(
      ({ pdf }) => pdf === pictured,
      () => true,
    );
    return whenFound(shown, isShown => isShown && dropNow());
  }, [waits, page, source, pictured]);
}
