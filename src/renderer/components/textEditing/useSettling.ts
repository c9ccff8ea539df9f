import { useMemo } from 'react';
import type { LayerProps } from '../../layers';
import { textEditing } from '../../state/typing/textEditing';
import { useAppWindow, useSlice } from '../../window/hooks';
import { useOncePictured } from '../kit/pageLayers/useOncePictured';

/** What was typed on this page and its picture doesn't show yet: the old text must not come back in between. */
export function useSettling(layer: LayerProps) {
  const { page } = layer;
  const app = useAppWindow();
  const settling = useSlice(textEditing, ({ settling }) => settling);
  const waits = settling.some(({ pageId }) => pageId === page.id);
  useOncePictured(layer, waits, () =>
    app.set(textEditing, { settling: settling.filter(({ pageId }) => pageId !== page.id) }),
  );
  return useMemo(() => settling.filter(({ pageId }) => pageId === page.id), [settling, page.id]);
}
