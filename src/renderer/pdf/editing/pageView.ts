// What the engine draws and reads for a page of the document: the page of its file, or a preview once its own content
// has been edited. That is why all callers ask here.
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import { editsContent } from '../../../core/pageObjects/contentEdits';
import type { PageTextItem } from '../../../core/search/prepare';
import { t } from '../../i18n';
import type { ContentConfig, EngineDocument } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { viewOfText } from '../reading/uncropped';
import { contentConfigOf } from './contentConfig';
import { tellTrouble } from './pageTrouble';
import { holdPreview, onPreviews, previewOf, previewsMade, readyPreview } from './previews';

export interface PageView {
  pdf: EngineDocument;
  pageIndex: number;
  /** Without it, the layers are shown as the document says. */
  contentConfig?: Promise<ContentConfig>;
  /** What is seen of the page, where that is not what its file shows. */
  box?: Rect | undefined;
  /** The objects of the file, unless edits change what they draw. */
  objects?: DocumentSource['editable'] | undefined;
  /** Only these texts of the page are meant. */
  items?: readonly PageTextItem[];
}

type Shown = Pick<PageRef, 'pageIndex' | 'size' | 'takenLayer'>;

/** The page as it is in its file. */
export const fileView = (source: DocumentSource, { pageIndex, size, takenLayer }: Shown): PageView => ({
  pdf: source.pdf,
  pageIndex,
  contentConfig: contentConfigOf({ takenLayer }, source),
  box: size?.view,
  objects: source.editable,
});

/** By their ids, for who draws it elsewhere. */
export async function visibleLayers({ contentConfig }: PageView): Promise<ReadonlyMap<string, boolean>> {
  return new Map(Array.from((await contentConfig) ?? [], ([id, { visible }]) => [id, visible]));
}

/** What to draw of a page. Fails when its edits can't be shown. */
export const pageViewFor = async (page: PageRef, source: DocumentSource) =>
  editsContent(page) ? previewOf(page, source) : fileView(source, page);

/** What to read the text of a page from. */
export const textViewFor = async (page: PageRef, source: DocumentSource) =>
  viewOfText(await pageViewFor(page, source), source);

const sayNotShown = (page: number) => t('La page {page} ne peut pas être montrée avec ses modifications.', { page });

export const useFileView = ({ pageIndex, size, takenLayer }: PageRef, source: DocumentSource) =>
  useMemo(() => fileView(source, { pageIndex, size, takenLayer }), [source, pageIndex, size, takenLayer]);

/**
 * What to draw of a page: the same object as long as that is the same. After an edit, that is the view from before
 * until the new preview is ready. Only for a page that is `near` previews are made.
 */
export function usePageView(page: PageRef, source: DocumentSource, near = true): PageView {
  const { pageIndex, textEdits, hiddenTextGone, objectEdits, erasedZones, movedRules, size, takenLayer } = page;
  // Worked out anew for edits alone, not for any other change of the page's record.
  const shown = useMemo(
    () => ({ pageIndex, textEdits, hiddenTextGone, objectEdits, erasedZones, movedRules, size, takenLayer }),
    [pageIndex, textEdits, hiddenTextGone, objectEdits, erasedZones, movedRules, size, takenLayer],
  );
  const edited = editsContent(page);
  const ofFile = useFileView(page, source);
  const ready = useSyncExternalStore(onPreviews, () => (edited ? readyPreview(page, source) : ofFile));
  const [before, setBefore] = useState({ ofFile, view: ofFile });
  const view = ready ?? (before.ofFile === ofFile ? before.view : ofFile);
  if (before.ofFile !== ofFile || before.view !== view) setBefore({ ofFile, view });

  useEffect(() => {
    if (!edited || !near) return;
    let isOver = false;
    previewsMade(source, shown.pageIndex)
      .then(() => (isOver ? undefined : previewOf(shown, source)))
      .catch(error => isOver || tellTrouble(error, source.id, shown.pageIndex, sayNotShown));
    return () => {
      isOver = true;
    };
  }, [edited, near, shown, source]);
  useEffect(() => holdPreview(view), [view]);
  return view;
}
