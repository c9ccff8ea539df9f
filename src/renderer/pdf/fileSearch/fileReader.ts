// What a worker does with the files that it is given.
import { drawsImage } from '../../../core/content/drawsImage';
import { fill, setCoreTranslator, t } from '../../../core/i18n';
import { openPdf } from '../../../core/pdf/openPdf';
import { PasswordError } from '../../../core/protection/passwordError';
import type { IndexedContent } from '../../../core/search/embeddedIndex';
import type { FileHit } from '../../../core/search/fileHits';
import { fromEmbedded, type IndexContentFlags } from '../../../core/search/indexedKinds';
import { documentProps } from '../../../core/search/readContent';
import { createContentSearch, type FolderQuery, MOST_IN_FILE } from '../../../core/search/searchContent';
import { embeddedIndexOf } from '../../../core/search/storedIndex';
import type { FileReference } from '../../platform/batch';
import { extractIndexedContent, readContent } from './extractContent';

type ContentSearch = ReturnType<typeof createContentSearch>;

export interface SearchedFile {
  hits: FileHit[];
  /** What could not be searched in it. */
  trouble?: string | undefined;
}

/** Between two signs of life. */
const SIGN_MS = 1000;

/** `alive` tells the page that a long file is being read on: how many of its pages are done, and how many there are. */
export function createFileReader(alive: (done: number, count: number) => void) {
  let search: ContentSearch | undefined;
  let toldAt = 0;
  function onPage(done: number, count: number) {
    if (performance.now() - toldAt < SIGN_MS) return;
    toldAt = performance.now();
    alive(done, count);
  }

  return {
    async speak(dictionary: ReadonlyMap<string, string>, locale: string) {
      setCoreTranslator(
        (text, values) => fill(dictionary.get(text) ?? text, values),
        () => locale,
      );
    },

    /** What an index keeps of a file. */
    async extract(bytes: Uint8Array, kinds: IndexContentFlags): Promise<IndexedContent> {
      const own = await embeddedIndexOf(bytes);
      if (own?.props) return fromEmbedded(own, kinds);
      return extractIndexedContent(bytes, kinds, undefined, onPage).catch(tellWhy);
    },

    async lookFor(query: FolderQuery) {
      search = createContentSearch(query);
    },

    search: async (file: FileReference, bytes: Uint8Array): Promise<SearchedFile> =>
      searchFile(search as ContentSearch, file, bytes, onPage).catch(tellWhy),
  };
}

async function searchFile(
  search: ContentSearch,
  file: FileReference,
  bytes: Uint8Array,
  onPage: (done: number, count: number) => void,
): Promise<SearchedFile> {
  const index = await embeddedIndexOf(bytes);
  if (index?.props) return { hits: search.isWanted(index.props) ? search.find(file, index) : [] };

  const doc = await openPdf(bytes);
  if (!search.isWanted(documentProps(doc))) return { hits: [] };
  if (!search.readsText) return { hits: search.find(file, { pages: [] }) };
  const content = await readContent(doc, SEARCHED, undefined, onPage);
  const hits = search.find(file, content);
  const isScan = !content.pages.some(Boolean) && doc.getPages().some(drawsImage);
  if (isScan) return { hits, trouble: t('numérisé, sans texte : lancez la reconnaissance de texte') };
  if (hits.length < MOST_IN_FILE) return { hits };
  return { hits, trouble: t('seuls ses {count} premiers résultats sont listés', { count: MOST_IN_FILE }) };
}

/** An error loses its class on its way to the page. */
function tellWhy(error: unknown): never {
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

export type FileReader = ReturnType<typeof createFileReader>;
