import { compact } from '../../shared/compact';
import { type DocumentExtras, EMPTY_EXTRAS } from './extras';
import { type PageRef, pagesFromSource, placeholderIndex } from './pageRef';
import type { CatalogueData, EditorData } from './readEditorData';

/**
 * The pages and settings of a file that has just been opened; its protection comes from `keptEncryption`.
 *
 * To hide, to take over, to strip and to write belong together: a thing enters the document here only once a layer of
 * the viewer draws it and a stage of the build writes it. Comments follow once the document is shown. Added objects come
 * with `layers`, and so do headers and watermarks, whose settings are there at once: see `decorationsFrom`. Where these are
 * not given, and for the editor's links and tags, all stays in the file, drawn by the engine, and is copied as it is.
 */
export function takeOver(
  sourceId: string,
  pageCount: number,
  data: Pick<CatalogueData, 'extras'> & Partial<Pick<EditorData, 'layers'>>,
  pages = pagesFromSource(sourceId, pageCount, data.layers),
): { pages: PageRef[]; extras: DocumentExtras } {
  const { headerFooter, watermark, info, review, portfolio, embeddedIndex: index } = data.extras;
  const decorations = { headerFooter, watermark, decorationsFrom: headerFooter || watermark ? sourceId : undefined };
  const embeddedIndex = index && { ...index, pageIds: index.pageIds.map(id => pages[placeholderIndex(id)]?.id ?? id) };
  return { pages, extras: compact({ ...EMPTY_EXTRAS, ...decorations, info, review, portfolio, embeddedIndex }) };
}
