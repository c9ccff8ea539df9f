import { createContext, use, useMemo } from 'react';
import { isLeftAlone } from '../../../core/decorations/isDrawnAnew';
import { overlaysOf } from '../../../core/decorations/overlays';
import type { TemplateContext } from '../../../core/decorations/templates';
import type { PageRef } from '../../../core/document/pageRef';
import { keptView } from '../../../core/geometry/crop';
import { totalRotation } from '../../../core/geometry/pageSize';
import { type Underlay, underlayOf } from '../../pdf/drawing/underlay';
import { type DocumentSource, sizeIn } from '../../pdf/opening/source';
import { useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { baseName, documentState } from '../document/document';
import { pageNumbers } from '../document/sourceLists';

/** What {title} stands for in headers and watermarks, as a save writes it. */
export const templateTitle = derive(
  app => [app.get(documentState).extras.info.title, app.get(baseName)],
  (title, name) => title || name,
);

/** The document's letterheads and the pages imported as layers, until a save makes them content. */
export const documentOverlays = derive(
  ({ get }) => [get(documentState).extras.overlay, get(documentState).extras.overlays],
  // The pages are drawn anew for another list.
  (overlay, overlays) => overlaysOf({ ...(overlay && { overlay }), ...(overlays && { overlays }) }),
);

export const shownOverlays = derive(
  ({ get }) => [get(documentOverlays)],
  overlays => overlays.filter(({ layer }) => !layer?.hidden),
);

/** What the tokens of headers and watermarks stand for on a page of the document. Nothing for a page that has left it. */
export function useTemplateContext(pageId: string): TemplateContext | undefined {
  const page = useSlice(pageNumbers, numbers => numbers.get(pageId));
  const pages = useSlice(pageNumbers, numbers => numbers.size);
  const title = useSlice(templateTitle);
  return useMemo(() => (page ? { page, pages, title, date: new Date() } : undefined), [page, pages, title]);
}

/** In the preview of a dialog: what it draws in place of the document's own. */
export const DrawnAnew = createContext<'headerFooter' | 'watermark' | undefined>(undefined);

/** What the picture of a page shows under its content. It stays the same object as long as it looks the same. */
export function useUnderlay(page: PageRef, source: DocumentSource): Underlay | undefined {
  const isShown = use(DrawnAnew) !== 'watermark';
  const watermark = useSlice(documentState, ({ extras }) =>
    isShown && !isLeftAlone(page, extras) ? extras.watermark : null,
  );
  const overlays = useSlice(shownOverlays);
  const context = useTemplateContext(page.id);
  const size = sizeIn(source, page);
  const underlay =
    (watermark || overlays.length > 0) && context && size
      ? underlayOf(watermark, overlays, keptView(size.view, page.crop), totalRotation(size, page.rotation), context)
      : undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key tells all else
  return useMemo(() => underlay, [underlay?.key, size, page.rotation, page.crop]);
}
