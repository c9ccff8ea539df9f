// Which pages of the document are still those of their files, for who reads their text.
import { keepsLayer } from '../../../core/addedObjects/takenLayer';
import { type DocumentExtras, EMPTY_EXTRAS } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { DocumentSource } from '../opening/source';

/** The document as it was opened, and its present settings: `documentState` has both. */
export interface Present {
  extras: DocumentExtras;
  opened: { pages: Pages; extras: DocumentExtras };
}

/** Settings that write texts on pages. */
const WRITTEN = ['headerFooter', 'watermark', 'overlay', 'overlays', 'formValues'] as const;

export function editedPages(pages: Pages, present: Present | undefined): Pages {
  const { extras, opened } = present ?? { extras: EMPTY_EXTRAS, opened: { pages: [], extras: EMPTY_EXTRAS } };
  if (WRITTEN.some(key => (extras[key] ?? null) !== (opened.extras[key] ?? null))) return pages;
  const asOpened = new Set(opened.pages);
  return pages.filter(page => !asOpened.has(page) && !isAsInFile(page));
}

const isAsInFile = (page: PageRef) =>
  keepsLayer(page) &&
  !page.hiddenTextGone &&
  !String(page.size?.view ?? '') &&
  [page.annotations, page.takenComments, page.fields, page.ocrWords].every(list => !list?.length);

/** A file of these pages alone, as a save of the document would write them. */
export async function buildPages(
  edited: Pages,
  pages: Pages,
  sources: readonly DocumentSource[],
  { extras = EMPTY_EXTRAS }: Partial<Present> = {},
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const { buildDocument } = await import('../building/buildDocument');
  const numbers = new Map(pages.map(({ id }, index) => [id, index + 1]));
  const own = {
    ...extras,
    portfolio: null,
    certificates: null,
    embeddedIndex: null,
    tagging: undefined,
    attachments: undefined,
  };
  const { bytes } = await buildDocument(sources, edited, own as DocumentExtras, {
    plain: true,
    isExtract: true,
    takenFrom: { title: extras.info.title, numbers },
    ...(signal && { signal }),
  });
  return bytes;
}
