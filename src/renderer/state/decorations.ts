import { useMemo } from 'react';
import type { TemplateContext } from '../../core/decorations/templates';
import { useSlice } from '../window/hooks';
import { derive } from '../window/slices';
import { baseName, documentState } from './document';
import { pageNumbers } from './sourceLists';

/** What {title} stands for in headers and watermarks, as a save writes it. */
export const templateTitle = derive(
  app => [app.get(documentState).extras.info.title, app.get(baseName)],
  (title, name) => title || name,
);

/** What the tokens of headers and watermarks stand for on a page of the document. Nothing for a page that has left it. */
export function useTemplateContext(pageId: string): TemplateContext | undefined {
  const page = useSlice(pageNumbers, numbers => numbers.get(pageId));
  const pages = useSlice(pageNumbers, numbers => numbers.size);
  const title = useSlice(templateTitle);
  return useMemo(() => (page ? { page, pages, title, date: new Date() } : undefined), [page, pages, title]);
}
