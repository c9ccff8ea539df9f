// What the engine draws and reads for a page of the document: the page of its file, or a preview once its own content
// has been edited. That is why all callers ask here.
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { Rect } from '../../core/document/geometry';
import type { PageRef } from '../../core/document/pageRef';
import { t } from '../i18n';
import { tellTrouble } from './editing/pageTrouble';
import { holdPreview, isEdited, onPreviews, previewOf, previewsMade, readyPreview } from './editing/previews';
import type { ContentConfig, EngineDocument } from './engine';
import type { DocumentSource } from './source';

export interface PageView {
  pdf: EngineDocument;
  pageIndex: number;
  /** Without it, the layers are shown as the document says. */
  contentConfig?: Promise<ContentConfig>;
  /** What is seen of the page, where that is not what its file shows. */
  box?: Rect | undefined;
}

type Shown = Pick<PageRef, 'pageIndex' | 'size'>;

const fileView = ({ pdf, contentConfig }: DocumentSource, { pageIndex, size }: Shown): PageView => ({
  pdf,
  pageIndex,
  contentConfig,
  box: size?.view,
});

/** The engine draws what a file hides of a page, but reads no text there. */
const isReadAnew = (page: PageRef) => isEdited(page) || !!page.size;

/** It fails when the edits of the page can't be shown. */
export const pageViewFor = async (page: PageRef, source: DocumentSource) =>
  isEdited(page) ? previewOf(page, source) : fileView(source, page);

/** The same for who reads its text. */
export const textViewFor = async (page: PageRef, source: DocumentSource) =>
  isReadAnew(page) ? previewOf(page, source) : fileView(source, page);

const sayNotShown = (page: number) => t('La page {page} ne peut pas être montrée avec ses modifications.', { page });

/** The page as it is in its file. */
export const useFileView = ({ pageIndex, size }: PageRef, source: DocumentSource) =>
  useMemo(() => fileView(source, { pageIndex, size }), [source, pageIndex, size]);

/**
 * It stays the same object as long as the same is to be drawn. After an edit, that is the view from before until the new
 * preview is ready. Only for a page that is `near` previews are made.
 */
export const usePageView = (page: PageRef, source: DocumentSource, near = true) =>
  useView(page, source, isEdited(page), near);

export const useTextView = (page: PageRef, source: DocumentSource) => useView(page, source, isReadAnew(page), true);

function useView(page: PageRef, source: DocumentSource, hasPreview: boolean, near: boolean): PageView {
  const { pageIndex, textEdits, size } = page;
  const ofFile = useFileView(page, source);
  const ready = useSyncExternalStore(onPreviews, () => (hasPreview ? readyPreview(page, source) : ofFile));
  const [before, setBefore] = useState({ ofFile, view: ofFile });
  const view = ready ?? (before.ofFile === ofFile ? before.view : ofFile);
  if (before.ofFile !== ofFile || before.view !== view) setBefore({ ofFile, view });

  useEffect(() => {
    if (!hasPreview || !near) return;
    let isOver = false;
    previewsMade(source, pageIndex)
      .then(() => (isOver ? undefined : previewOf({ pageIndex, textEdits, size }, source)))
      .catch(error => isOver || tellTrouble(error, source.id, pageIndex, sayNotShown));
    return () => {
      isOver = true;
    };
  }, [hasPreview, near, pageIndex, textEdits, size, source]);
  useEffect(() => holdPreview(view), [view]);
  return view;
}
