// What a worker does with the files that it is given.
import { type LeanFile, withGaps } from '../../../bridge/leanFile';
import type { BatesFacts } from '../../../core/bates/batesFacts';
import { drawsImage, isCoveredByPictures } from '../../../core/content/drawsImage';
import { pageSpans } from '../../../core/document/pageSpans';
import { t } from '../../../core/i18n';
import { CertificateError } from '../../../core/pdf/encryption/certificateError';
import { PasswordError } from '../../../core/pdf/encryption/passwordError';
import { openPdf } from '../../../core/pdf/openPdf';
import type { PDFPage } from '../../../core/pdf/pdflib';
import type { IndexedContent } from '../../../core/search/embeddedIndex';
import type { FileHit } from '../../../core/search/fileHits';
import { fromEmbedded, type IndexContentFlags } from '../../../core/search/indexedKinds';
import { documentProps } from '../../../core/search/readContent';
import { createContentSearch, type FolderQuery, MOST_IN_FILE } from '../../../core/search/searchContent';
import { embeddedIndexOf, mayHaveEmbeddedIndex } from '../../../core/search/storedIndex';
import { plainLines } from '../../../core/text/plainText';
import { MOST_ON_A_SCAN } from '../../../core/text/scans/textOnScan';
import type { FileReference } from '../../platform/batch';
import type { PageSide } from '../workers/workerMessages';
import { extractIndexedContent, type OnPage, readContent } from './extractContent';

type ContentSearch = ReturnType<typeof createContentSearch>;

export interface SearchedFile {
  hits: FileHit[];
  /** What could not be searched in it. */
  trouble?: string | undefined;
}

/** Between two signs of life. */
const SIGN_MS = 1000;

export interface SearchPage {
  /** A long file is being read on: how many of its pages are done, and how many there are. */
  onPage(done: number, count: number): Promise<void>;
}

export function createFileReader({ ask }: PageSide<SearchPage>) {
  let search: ContentSearch | undefined;
  let toldAt = 0;
  function onPage(done: number, count: number) {
    if (performance.now() - toldAt < SIGN_MS) return;
    toldAt = performance.now();
    void ask('onPage', done, count);
  }

  return {
    /** What an index keeps of a file. */
    async extract(bytes: Uint8Array, gaps: LeanFile['gaps'], kinds: IndexContentFlags): Promise<IndexedContent> {
      return extractFrom({ bytes, gaps }, kinds, onPage).catch(tellWhy);
    },

    async lookFor(query: FolderQuery) {
      search = createContentSearch(query);
    },

    search: async (file: FileReference, bytes: Uint8Array, gaps: LeanFile['gaps']): Promise<SearchedFile> =>
      searchFile(search as ContentSearch, file, { bytes, gaps }, onPage).catch(tellWhy),

    /** What takes Bates numbers in it. */
    async count(bytes: Uint8Array, gaps: LeanFile['gaps']): Promise<BatesFacts> {
      const { readNumbered } = await import('../../../core/bates/readNumbered');
      return (await readNumbered(withGaps({ bytes, gaps }))).facts;
    },
  };
}

/** All of a file, and the index that it may have of itself. */
async function unpackFile(content: LeanFile) {
  const bytes = withGaps(content);
  // No index is in a gap, and the gaps are long.
  return { bytes, index: mayHaveEmbeddedIndex(content.bytes) ? await embeddedIndexOf(bytes) : null };
}

async function extractFrom(content: LeanFile, kinds: IndexContentFlags, onPage: OnPage): Promise<IndexedContent> {
  const { bytes, index } = await unpackFile(content);
  return index?.props ? fromEmbedded(index, kinds) : extractIndexedContent(bytes, kinds, undefined, onPage);
}

async function searchFile(
  search: ContentSearch,
  file: FileReference,
  content: LeanFile,
  onPage: OnPage,
): Promise<SearchedFile> {
  const { bytes, index } = await unpackFile(content);
  if (index?.props) return { hits: search.isWanted(index.props) ? search.find(file, index) : [] };

  const doc = await openPdf(bytes);
  if (!search.isWanted(documentProps(doc))) return { hits: [] };
  if (!search.readsText) return { hits: search.find(file, { pages: [] }) };
  const text = await readContent(doc, SEARCHED, undefined, onPage);
  const hits = search.find(file, text);
  const isScan = !text.pages.some(Boolean) && doc.getPages().some(drawsImage);
  if (isScan) return { hits, trouble: t('numérisé, sans texte : lancez la reconnaissance de texte') };
  if (hits.length >= MOST_IN_FILE)
    return { hits, trouble: t('seuls ses {count} premiers résultats sont listés', { count: MOST_IN_FILE }) };
  // A header that was added to a scan tells nothing of what stands on it.
  const isUnread = (page: PDFPage) => isCoveredByPictures(page) && isAlmostEmpty(plainLines(page).join(''));
  const scans = doc.getPages().flatMap((page, index) => (isUnread(page) ? index + 1 : []));
  if (scans.length === 0) return { hits };
  const trouble = t('page(s) {pages} numérisée(s), sans texte : lancez la reconnaissance de texte', {
    pages: pageSpans(scans),
  });
  return { hits, trouble };
}

const isAlmostEmpty = (text: string) => text.replace(/[^\p{L}\p{N}]/gu, '').length <= MOST_ON_A_SCAN;

/** An error loses its class on its way to the page. */
function tellWhy(error: unknown): never {
  if (error instanceof CertificateError) throw new Error(t('chiffré pour ses destinataires'));
  if (error instanceof PasswordError) throw new Error(t('protégé par mot de passe'));
  throw error instanceof Error && error.name === 'Error' ? error : new Error(t('endommagé'), { cause: error });
}

const SEARCHED: IndexContentFlags = {
  bookmarks: true,
  comments: true,
  fields: true,
  attachments: false,
  signatures: false,
  metadata: false,
};
