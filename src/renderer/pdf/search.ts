// Searches the pages of a document as they look. The window goes on answering meanwhile.
import { annotationBounds } from '../../core/comments/shape/bounds';
import { normalizeRect, type Point, type Rect } from '../../core/document/geometry';
import type { Pages } from '../../core/document/pageList';
import type { PageRef } from '../../core/document/pageRef';
import { type Bookmarks, bookmarkMatches } from '../../core/links/bookmarks';
import { isGarbled } from '../../core/ocr/isGarbled';
import { ocrTextItems } from '../../core/ocr/ocrTextItems';
import { byPosition, findInPage, findInText, type SearchMatch } from '../../core/search/findInPage';
import type { SearchOptions } from '../../core/search/normalize';
import type { PageTextItem } from '../../core/search/prepare';
import { findExpressionInPage, type SearchExpression } from '../../core/search/searchExpression';
import { t } from '../i18n';
import { oncePerPage } from './engine';
import { nextTask } from './nextTask';
import { type PageView, textViewFor } from './pageView';
import type { DocumentSource } from './source';
import { isSeenIn } from './uncropped';

export interface SearchResult extends SearchMatch {
  /** Empty, and 0, for a bookmark that leads to none of the pages. The number counts from 1 among those searched. */
  pageId: string;
  pageNumber: number;
  /** It is in the title of a bookmark, which shows this point. */
  bookmark?: { point: Point | null };
}

/** What is found on one page. */
export type PageSearch = (page: PageRef, view: PageView) => Promise<SearchMatch[]>;

interface Watching {
  /** After each page, in their order. */
  onPage(results: readonly SearchResult[], done: number): void;
  signal?: AbortSignal;
}

/** So many pages are being read at a time. */
const PARALLEL = 4;
/** Pages that were read before need no waiting: the search would never let go of the window. */
const LONGEST_WORK_MS = 12;

/** It fails with the signal's reason once that is aborted. A page that can't be read has nothing. */
export async function scanDocument(
  pages: Pages,
  source: (id: string) => DocumentSource | undefined,
  search: PageSearch,
  { onPage, signal }: Watching,
) {
  async function matchesOf(page: PageRef) {
    const file = source(page.sourceId);
    return file
      ? textViewFor(page, file)
          .then(view => search(page, view))
          .catch(() => [])
      : [];
  }
  const ahead = pages.slice(0, PARALLEL).map(matchesOf);
  let pausedAt = performance.now();

  for (const [index, { id }] of pages.entries()) {
    const matches = (await ahead.shift()) ?? [];
    if (performance.now() - pausedAt > LONGEST_WORK_MS) {
      await nextTask();
      pausedAt = performance.now();
    }
    signal?.throwIfAborted();
    const next = pages[index + PARALLEL];
    if (next) ahead.push(matchesOf(next));
    const results = matches.map(match => ({ ...match, pageId: id, pageNumber: index + 1 }));
    onPage(results, index + 1);
  }
}

const textOf = oncePerPage(
  async page =>
    (await page.getTextContent()).items.filter(item => 'str' in item && !isGarbled(item.str)) as PageTextItem[],
);

const inText =
  (find: (items: readonly PageTextItem[]) => SearchMatch[]): PageSearch =>
  async ({ ocrWords }, { pdf, pageIndex, box }) =>
    find([...(await textOf(pdf, pageIndex)).filter(isSeenIn(box)), ...ocrTextItems(ocrWords)]);

/** One term in the order of the text, several from the top of the page down. */
export const searchTerms = (terms: readonly string[], options?: SearchOptions) =>
  inText(items => {
    const matches = terms.flatMap(term => findInPage(items, term, options));
    return terms.length > 1 ? matches.sort(byPosition) : matches;
  });

export const searchExpression = (expression: SearchExpression, options?: SearchOptions) =>
  inText(items => findExpressionInPage(items, expression, options));

interface FoundComment {
  rect: Rect;
  author?: string | undefined;
  contents?: string | undefined;
}

interface EngineComment {
  id: string;
  subtype: string;
  rect: Rect;
  titleObj?: { str: string };
  contentsObj?: { str: string };
  inReplyTo?: string;
}

const commentsInFile = oncePerPage(async page =>
  ((await page.getAnnotations()) as EngineComment[]).filter(
    ({ subtype }) => !['Link', 'Widget', 'Popup'].includes(subtype),
  ),
);

/** As the document has them, with their answers; of its file, those for which it has none, or none yet. */
async function commentsOn({ annotations, takenComments }: PageRef, { pdf, pageIndex }: PageView) {
  const taken = new Set(takenComments?.map(({ annotationId }) => annotationId));
  const others = (await commentsInFile(pdf, pageIndex)).filter(
    ({ id, inReplyTo }) => !takenComments || (!taken.has(id) && !inReplyTo),
  );
  return [
    ...others.map(
      ({ rect, titleObj, contentsObj }): FoundComment => ({
        rect: normalizeRect(...rect),
        author: titleObj?.str,
        contents: contentsObj?.str,
      }),
    ),
    ...annotations.flatMap(comment =>
      [comment, ...(comment.replies ?? [])].map(
        ({ author, contents }): FoundComment => ({ rect: annotationBounds(comment), author, contents }),
      ),
    ),
  ];
}

export const searchComments =
  (terms: readonly string[], options?: SearchOptions): PageSearch =>
  async (page, view) =>
    (await commentsOn(page, view)).flatMap(({ rect, author, contents = '' }) =>
      findInText(contents, terms, options).map(({ before, ...excerpt }) => ({
        rects: [rect],
        excerpt: {
          ...excerpt,
          before: t('Commentaire de {x} : {before}', { x: author || t('auteur inconnu'), before }),
        },
      })),
    );

/** In the order of the tree. */
export const searchBookmarks = (pages: Pages, tree: Bookmarks, terms: readonly string[], options?: SearchOptions) =>
  bookmarkMatches(
    tree,
    pages.map(({ id }) => id),
    title => findInText(title, terms, options),
  ).map(
    ({ pageIndex, point, excerpt }): SearchResult => ({
      pageId: pages[pageIndex ?? -1]?.id ?? '',
      pageNumber: (pageIndex ?? -1) + 1,
      rects: [],
      excerpt: { ...excerpt, before: t('Signet : {before}', { before: excerpt.before }) },
      bookmark: { point },
    }),
  );

export const splitTerms = (text: string) => text.split(/[;\n]/).flatMap(term => term.trim() || []);
