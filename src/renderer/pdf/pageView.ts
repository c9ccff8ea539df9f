// What the engine draws and reads for a page of the document. So far that is always the page of its file: nothing edits
// a page's own text or objects yet. Such a page will be drawn from a preview, which is why all callers ask here.
import { useMemo } from 'react';
import type { PageRef } from '../../core/document/pageRef';
import type { ContentConfig, EngineDocument } from './engine';
import type { DocumentSource } from './source';

export interface PageView {
  pdf: EngineDocument;
  pageIndex: number;
  /** Without it, the layers are shown as the document says. */
  contentConfig?: Promise<ContentConfig>;
}

const sourceView = ({ pdf, contentConfig }: DocumentSource, pageIndex: number): PageView => ({
  pdf,
  pageIndex,
  contentConfig,
});

export const pageViewFor = async (page: PageRef, source: DocumentSource) => sourceView(source, page.pageIndex);

/** It stays the same object as long as the same is to be drawn. */
export const usePageView = ({ pageIndex }: PageRef, source: DocumentSource) =>
  useMemo(() => sourceView(source, pageIndex), [source, pageIndex]);
