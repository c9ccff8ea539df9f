import type { DocumentExtras } from '../document/extras';
import { changePages } from '../document/pageList';
import { type PageRef, placeholderIndex } from '../document/pageRef';
import type { CatalogueData } from './catalogueData';

/**
 * What a document takes of a file that has just been opened, whose pages these are: its settings, and the descriptions of
 * its figures. Its protection comes from `keptEncryption`, the zones of its pages from `withStoredZones`.
 *
 * To hide, to take over, to strip and to write belong together: a thing enters the document only once a layer of the
 * viewer draws it and a stage of the build writes it. The settings of headers and watermarks are there at once, what the
 * pages hold follows when they are shown: see `takeOverPage` and `decorationsFrom`. Until then, and for the editor's links,
 * all stays in the file, drawn by the engine, and is copied as it is.
 */
export function takeOver(
  sourceId: string,
  pages: PageRef[],
  {
    extras,
    altTexts,
    pageNames,
  }: Pick<CatalogueData, 'extras'> & Partial<Pick<CatalogueData, 'altTexts' | 'pageNames'>>,
): { pages: PageRef[]; extras: DocumentExtras } {
  const { headerFooter, watermark, embeddedIndex: index } = extras;
  const pageIds = index?.pageIds.map(id => pages[placeholderIndex(id)]?.id ?? id);
  const described = altTexts?.size ? changePages(pages, page => ({ altTexts: altTexts.get(page.pageIndex) })) : pages;
  return {
    pages: pageNames?.length ? changePages(described, page => pageNames[page.pageIndex]) : described,
    extras: {
      ...extras,
      ...((headerFooter || watermark) && { decorationsFrom: sourceId }),
      ...(index && pageIds && { embeddedIndex: { ...index, pageIds } }),
    },
  };
}
