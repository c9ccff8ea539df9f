// Searches the pages of a document as they look. The window goes on answering meanwhile.
import { annotationBounds } from '../../../core/comments/shape/bounds';
import { type Bookmarks, bookmarkMatches } from '../../../core/document/bookmarks';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { FormValue } from '../../../core/forms/formValue';
import { normalizeRect, type Point, type Rect, shareInside } from '../../../core/geometry/geometry';
import { isRubbish } from '../../../core/ocr/words/isGarbled';
import { ocrTextItems } from '../../../core/ocr/words/ocrTextItems';
import { editsContent } from '../../../core/pageObjects/contentEdits';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { cutWords } from '../../../core/search/cutWords';
import {
  byPosition,
  eachOnce,
  excerptOf,
  findInText,
  findPatternsInPage,
  type SearchMatch,
} from '../../../core/search/findInPage';
import { findPatterns } from '../../../core/search/findPatterns';
import { lettersOf } from '../../../core/search/firstLook';
import { cellsAsSeen, hasMixedLetters, linesAsSeen } from '../../../core/search/linesAsSeen';
import { matchesBeside } from '../../../core/search/matchesBeside';
import type { SearchOptions } from '../../../core/search/normalize';
import { unpackItems } from '../../../core/search/packedItems';
import { type PageTextItem, withRaisedNotes } from '../../../core/search/prepare';
import type { RedactPatternId } from '../../../core/search/redactPatterns';
import { findExpressionInPage, type SearchExpression } from '../../../core/search/searchExpression';
import { termSearch } from '../../../core/search/termSearch';
import { withoutMargins } from '../../../core/search/withoutMargins';
import { FROM_RIGHT } from '../../../core/text/lines/fromRight';
import { wordsLeft, wordsRead } from '../../../core/text/scans/wordsLeft';
import { groupBy } from '../../../shared/groupBy';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { type PageView, textViewFor } from '../editing/pageView';
import { type EngineDocument, enginePage, oncePerIndex, oncePerPage } from '../opening/engine';
import { objectsOf } from '../opening/objectsOf';
import { type DocumentSource, sizeIn } from '../opening/source';
import { nextTask } from '../workers/nextTask';
import { hasNewTexts, withAddedTexts } from './addedTexts';
import { readText, readTexts } from './fileTexts/readTexts';
import { withLettersTogether } from './lettersTogether';
import { hasOwnText, isAtEdge, pageIsScan, unreadableText } from './pageText';
import { isSeenIn } from './uncropped';
import { itemsOfAllLayers, writtenItems } from './writtenItems';

export interface SearchResult extends SearchMatch {
  /** Empty, and 0, for a bookmark that leads to none of the pages. The number counts from 1 among those searched. */
  pageId: string;
  pageNumber: number;
  /** As it was searched. */
  page?: PageRef;
  /** The match is in the title of a bookmark, which shows this point. */
  bookmark?: { point: Point | null };
}

/** What is found on one page. */
export type PageSearch = (page: PageRef, view: PageView) => Promise<SearchMatch[]>;

interface Watching {
  /** After each page, in their order. One that is `unread` has no text that could be searched, or can't be read. */
  onPage(results: readonly SearchResult[], done: number, unread: boolean, pageNumber: number): void;
  /** The index of the page that comes first. Those before it come last. */
  from?: number;
  signal?: AbortSignal;
  /**
   * Whether nothing may be missed, as by who redacts. Then it also finds what the edges of a page hide, and which pages are
   * unread: on scans that takes longer than the search.
   */
  isThorough?: boolean;
}

/** How many pages are read at a time. */
const PARALLEL = 4;
/** Pages that were read before need no waiting: the search would never let go of the window. */
const LONGEST_WORK_MS = 12;

export const beginningAt = <Item>(items: readonly Item[], from: number) => [
  ...items.slice(from),
  ...items.slice(0, from),
];

/** Begins to read long files, for a search that comes or has come. What it answers tells when that is over. */
export const readForSearch = (pages: Pages, source: (id: string) => DocumentSource | undefined) =>
  allOff(
    ...Array.from(groupBy(pages, ({ sourceId }) => sourceId)).flatMap(([id, own]) => {
      const file = source(id);
      // What is edited is read from its preview.
      const asInFile = own.filter(page => !editsContent(page)).map(({ pageIndex }) => pageIndex);
      return file ? readTexts(file, asInFile) : [];
    }),
  );

/** Searches all pages, in order. Fails with the signal's reason once that is aborted. */
export async function scanDocument(
  pages: Pages,
  source: (id: string) => DocumentSource | undefined,
  search: PageSearch,
  { onPage, signal, from = 0, isThorough = false }: Watching,
) {
  const breaks = new Map<number, ReturnType<typeof searchBreak>>();
  /** Between a page and the next. */
  function breakAfter(index: number) {
    const found = breaks.get(index) ?? searchBreak(search, pages.slice(Math.max(index, 0), index + 2), source);
    breaks.set(index, found);
    return found;
  }

  async function searched(index: number, page: PageRef) {
    try {
      const file = source(page.sourceId) as DocumentSource;
      const view = await textViewFor(page, file);
      const matches = await search(page, view);
      if (!isThorough) return { matches, unread: false };
      const { seen, hasGaps } = await searchMerged(search, page, view, matches).catch(() => ({
        seen: matches,
        hasGaps: page.ocrWords.length > 0,
      }));
      const others = await searchOthers(search, page, view, seen);
      const unread = hasGaps || (await isUnread(file, page, view).catch(() => true));
      const [[, begun], [ended]] = await Promise.all([breakAfter(index - 1), breakAfter(index)]);
      return { matches: [...begun, ...seen, ...others, ...ended], unread };
    } catch {
      return { matches: [], unread: true };
    }
  }
  const order = beginningAt([...pages.entries()], from);
  const leave = readForSearch(beginningAt(pages, from), source);
  try {
    await searchAll();
  } finally {
    leave();
  }

  async function searchAll() {
    const ahead = order.slice(0, PARALLEL).map(([index, page]) => searched(index, page));
    let pausedAt = performance.now();

    for (const [rank, [index, page]] of order.entries()) {
      const { matches, unread } = (await ahead.shift()) as Awaited<ReturnType<typeof searched>>;
      if (performance.now() - pausedAt > LONGEST_WORK_MS) {
        await nextTask();
        pausedAt = performance.now();
      }
      signal?.throwIfAborted();
      const next = order[rank + PARALLEL];
      if (next) ahead.push(searched(...next));
      const results = matches.map(match => ({ ...match, pageId: page.id, pageNumber: index + 1, page }));
      onPage(results, rank + 1, unread, index + 1);
    }
  }
}

/** What goes on from the first of two pages to the second, in two parts. Where one can't be read, that is told of the page. */
async function searchBreak(
  search: PageSearch,
  [before, after]: Pages,
  source: (id: string) => DocumentSource | undefined,
): Promise<[SearchMatch[], SearchMatch[]]> {
  if (!before || !after) return [[], []];
  async function read(page: PageRef) {
    const view = await textViewFor(page, source(page.sourceId) as DocumentSource);
    const texts = await withAddedTexts(await itemsOf(view), page, true);
    return { view, items: [...texts.filter(isSeenIn(view.box)), ...ocrTextItems(wordsLeft(page))] };
  }
  try {
    const [{ view, items }, next] = await Promise.all([read(before), read(after)]);
    const { pageBreak } = await import('../../../core/search/acrossPages');
    const { items: around, parts } = pageBreak(items, next.items);
    const bare = { ...before, ocrWords: [], objects: [], takenLayer: undefined };
    return parts(await search(bare, { ...view, items: around, box: undefined }));
  } catch {
    return [[], []];
  }
}

/** Of a match: then it is the same as another one. */
const COMMON_SHARE = 0.5;

/**
 * In lines of which a part was recognised, since no font tells its letters: a phrase may need both. `apart` are the matches
 * in what can be read and in what was recognised, each for itself.
 */
async function searchMerged(search: PageSearch, page: PageRef, view: PageView, apart: SearchMatch[]) {
  const asBefore = { seen: apart, hasGaps: false };
  const { pdf, pageIndex } = view;
  const doc = await objectsOf(pdf).catch(() => undefined);
  // Of a damaged file, nobody can tell where its words stand.
  if (doc?.getPageCount() !== pdf.numPages)
    return { ...asBefore, hasGaps: page.ocrWords.length > 0 && (await unreadableText(pdf, pageIndex)).length > 0 };
  const { mergedItems } = await import('../../../core/search/mergedItems');
  const merged = mergedItems(doc.getPage(pageIndex), wordsRead(page));
  if (!merged) return asBefore;
  const { items, taken, hasGaps } = merged;
  const others = page.ocrWords.filter(({ rect }) => !taken.has(rect));
  const whole = await search({ ...page, ocrWords: others }, { ...view, items });
  return { seen: [...whole, ...matchesBeside(apart, whole)], hasGaps };
}

/** In lines that the engine doesn't read as they are written. `seen` are the matches in what it reads. */
async function searchOthers(search: PageSearch, page: PageRef, view: PageView, seen: readonly SearchMatch[]) {
  const known = seen.flatMap(({ rects }) => rects);
  const isKnown = (rect: Rect) =>
    known.some(other => Math.max(shareInside(rect, other), shareInside(other, rect)) > COMMON_SHARE);
  const isNew = ({ rects }: SearchMatch) => !rects.some(isKnown);
  async function searchIn(items: readonly PageTextItem[], changes?: Partial<PageView>) {
    const found = items.length ? (await search(page, { ...view, items, ...changes })).filter(isNew) : [];
    known.push(...found.flatMap(({ rects }) => rects));
    return found;
  }
  /** Of what is known already, only a part may be. */
  async function searchAgain(items: readonly PageTextItem[], counts: (match: SearchMatch) => boolean = () => true) {
    const all = items.length ? await search(page, { ...view, items }) : [];
    const found = all.filter(match => counts(match) && !match.rects.every(isKnown));
    known.push(...found.flatMap(({ rects }) => rects));
    return found;
  }
  const parted = await searchIn(await partedItems(view));
  // What the edges of a page hide stays in its file.
  const hidden = await searchIn(await cutItems(view), { box: undefined });
  // Read in the order of its content, a line may have begun with the end of a name.
  const items = await itemsOf(view);
  const restored = await searchAgain(linesAsSeen(await lettersIfMixed(view, items)));
  const cells = cellsAsSeen(items);
  const cut = await searchAgain(cutWords([...items, ...cells]));
  // What has the form of a number could be put together from several rows.
  const goingOn = [...(await searchAgain(cells, isTerm)), ...(await searchAgain(withoutMargins(items), isTerm))];
  return [
    ...parted,
    ...restored,
    ...cut,
    ...goingOn,
    ...hidden.map(saying(before => t('Au-delà du bord de la page : {before}', { before }))),
  ];
}

const isTerm = ({ pattern }: SearchMatch) => !pattern;

/** Lines of which the engine lacks a word: where letters stand apart, it takes some of the gaps for spaces. */
async function partedItems(view: PageView): Promise<readonly PageTextItem[]> {
  const { pdf, pageIndex, objects } = view;
  if (await readText(pdf, pageIndex)) return [];
  const doc = await objects?.catch(() => undefined);
  const lines = doc?.getPageCount() === pdf.numPages ? await itemsOfAllLayers(doc, pageIndex) : undefined;
  if (!lines) return [];
  const read = countWords(await itemsOf(view));
  const isLacking = ([word, count]: [string, number]) => count > (read.get(word) ?? 0);
  const lacking = new Set(Array.from(countWords(lines)).flatMap(entry => (isLacking(entry) ? entry[0] : [])));
  if (!lacking.size) return [];
  const lacks = lines.map(line => Array.from(countWords([line]).keys()).some(word => lacking.has(word)));
  // A name may begin in the line before, or go on in the next one.
  return lines.filter((_, index) => lacks.slice(Math.max(index - 1, 0), index + 2).includes(true));
}

/** Where a program has drawn the letters of a line in any order, the engine's pieces hold letters of several words. */
async function lettersIfMixed({ pdf, pageIndex, objects, items: meant }: PageView, items: readonly PageTextItem[]) {
  if (meant || !hasMixedLetters(items)) return items;
  const doc = await objects?.catch(() => undefined);
  return doc?.getPageCount() === pdf.numPages ? lettersInFile(doc, pageIndex) : items;
}

const lettersInFile = oncePerIndex(async (doc: PDFDocument, pageIndex) => {
  const { letterItems } = await import('../../../core/search/pageItems');
  return letterItems(doc.getPage(pageIndex));
});

function countWords(items: readonly PageTextItem[]) {
  const counts = new Map<string, number>();
  for (const { str } of items)
    for (const [word] of str.normalize('NFKC').matchAll(/[\p{L}\p{N}]{2,}/gu))
      counts.set(word, (counts.get(word) ?? 0) + 1);
  return counts;
}

async function cutItems({ pdf, pageIndex, objects, box }: PageView): Promise<readonly PageTextItem[]> {
  const packed = !box && (await readText(pdf, pageIndex));
  if (packed) return packed.cut ? unpackItems(packed.cut) : [];
  const doc = await objects?.catch(() => undefined);
  if (doc?.getPageCount() !== pdf.numPages) return [];
  return (box ? cutBy(box) : cutInFile)(doc, pageIndex);
}

const cutBy = (box?: Rect) => async (doc: PDFDocument, pageIndex: number) => {
  const { cutLines } = await import('../../../core/search/pageItems');
  return cutLines(doc.getPage(pageIndex), box);
};
const cutInFile = oncePerIndex(cutBy());

/** What the engine reads on a page. */
export const textOf = oncePerIndex(async (pdf: EngineDocument, pageIndex) => {
  const { items } = await (await enginePage(pdf, pageIndex)).getTextContent();
  const read = items.filter(item => 'str' in item && !isRubbish(item.str)) as PageTextItem[];
  return withRaisedNotes(await withLettersTogether(read, pdf, pageIndex));
});

async function itemsOf({ pdf, pageIndex, objects, items: meant }: PageView) {
  if (meant) return meant;
  const packed = await readText(pdf, pageIndex);
  if (packed) return unpackItems(packed);
  const items = await textOf(pdf, pageIndex);
  const doc = items.some(({ str }) => FROM_RIGHT.test(str)) && (await objects?.catch(() => undefined));
  return (doc && doc.getPageCount() === pdf.numPages && (await writtenItems(doc, pageIndex))) || items;
}

async function isUnread(file: DocumentSource, page: PageRef, view: PageView) {
  if (await hidesWords(page, view)) return true;
  const { hasText, length } = await textToSearch(file, page, view);
  return !hasText && showsMore(file, page, length > 0);
}

/** The numbers of the scans whose words nobody has recognised: no search finds any on them. */
export async function unreadScans(pages: Pages, source: (id: string) => DocumentSource | undefined) {
  const unread: number[] = [];
  let pausedAt = performance.now();
  for (const [index, page] of pages.entries()) {
    if (performance.now() - pausedAt > LONGEST_WORK_MS) {
      await nextTask();
      pausedAt = performance.now();
    }
    const file = source(page.sourceId);
    if (file && (await isUnreadScan(file, page).catch(() => false))) unread.push(index + 1);
  }
  return unread;
}

/** Bytes of a page that has more than a few words. */
const TEXT_BYTES = 500;

async function isUnreadScan(file: DocumentSource, page: PageRef) {
  if (((await readText(file.pdf, page.pageIndex))?.text.length ?? 0) > TEXT_BYTES) return false;
  const { hasText } = await textToSearch(file, page, await textViewFor(page, file));
  return !hasText && pageIsScan(file, page.pageIndex);
}

/** Whether a page has more of it than a scan with a header, and how many letters. */
async function textToSearch(file: DocumentSource, page: PageRef, view: PageView) {
  const items = await itemsOf(view);
  const words = wordsLeft(page).map(({ text }) => text);
  const lettersOn = (items: readonly PageTextItem[]) => countLetters([...items.map(({ str }) => str), ...words]);
  const length = lettersOn(items);
  const box = sizeIn(file, page)?.view;
  const inside = box ? lettersOn(items.filter(item => !isAtEdge(item, box))) : length;
  return { hasText: await hasOwnText({ length, inside }, () => pageIsScan(file, page.pageIndex)), length };
}

/** In text that no font explains and nobody has recognised: it may be covered, or lie beside the page. */
async function hidesWords(page: PageRef, { pdf, pageIndex }: PageView) {
  const areas = (await unreadableText(pdf, pageIndex)).map(({ rect }) => rect);
  if (areas.length === 0) return false;
  const { isCoveredByWords } = await import('../../../core/text/unreadableWords');
  const words = wordsRead(page).map(({ rect }) => rect);
  return areas.some(area => !isCoveredByWords(area, words));
}

/** Than its text: a picture, or any drawing where there is no letter. */
async function showsMore({ editable }: DocumentSource, { pageIndex }: PageRef, hasLetters: boolean) {
  const [{ drawsImage }, { drawsSomething }, doc] = await Promise.all([
    import('../../../core/content/drawsImage'),
    import('../../../core/content/drawsSomething'),
    editable,
  ]);
  return (hasLetters ? drawsImage : drawsSomething)(doc.getPage(pageIndex));
}

const countLetters = (texts: readonly string[]) =>
  texts.reduce((count, text) => count + (text.match(/[\p{L}\p{N}]/gu)?.length ?? 0), 0);

const inText =
  (find: (items: readonly PageTextItem[]) => SearchMatch[], wordsOf = wordsLeft): PageSearch =>
  async (page, view) => {
    const texts = await withAddedTexts(await itemsOf(view), page, true);
    return find([...texts.filter(isSeenIn(view.box)), ...ocrTextItems(wordsOf(page))]);
  };

/** Matches of one term come in the order of the text, of several from the top of the page down. */
export function searchTerms(terms: readonly string[], options?: SearchOptions, wordsOf = wordsLeft): PageSearch {
  const searches = terms.map(term => termSearch(term, options));
  const inOrder = (matches: SearchMatch[]) =>
    terms.length > 1 ? eachOnce(matches, ({ transform }) => transform).sort(byPosition) : matches;
  const inItems = inText(items => {
    const letters = lettersOf(items.reduce((text, { str }) => text + str, ''));
    return inOrder(searches.flatMap(search => search.inItems(items, letters)));
  }, wordsOf);
  return async (page, view) => {
    const isAsRead = !view.box && !view.items && !hasNewTexts(page) && !wordsOf(page).length;
    const packed = isAsRead && (await readText(view.pdf, view.pageIndex));
    return packed ? inOrder(searches.flatMap(search => search.inPacked(packed))) : inItems(page, view);
  };
}

export const searchExpression = (expression: SearchExpression, options?: SearchOptions) =>
  inText(items => findExpressionInPage(items, expression, options));

/** Personal data, and what has the form of a mask: also where a scan is hard to read, since all of it is to be found. */
export const searchPatterns = (ids: readonly RedactPatternId[], masks?: readonly string[]) =>
  inText(items => findPatternsInPage(items, ids, masks), wordsRead);

type FoundText = Pick<SearchMatch, 'excerpt' | 'pattern'>;
/** What a search finds in a text that is not the page's own. */
type SearchText = (text: string) => FoundText[];

export const termsInText =
  (terms: readonly string[], options?: SearchOptions): SearchText =>
  text =>
    findInText(text, terms, options).map(excerpt => ({ excerpt }));

export const patternsInText =
  (ids: readonly RedactPatternId[], masks?: readonly string[]): SearchText =>
  text =>
    findPatterns(text, ids, masks).map(({ start, end, pattern }) => ({
      excerpt: excerptOf(text, start, end),
      pattern,
    }));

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

/** Puts before an excerpt where it stands. */
const saying =
  (where: (before: string) => string) =>
  <Found extends FoundText>({ excerpt, ...match }: Found) => ({
    ...match,
    excerpt: { ...excerpt, before: where(excerpt.before) },
  });

export const searchComments =
  (find: SearchText): PageSearch =>
  async (page, view) =>
    (await commentsOn(page, view)).flatMap(({ rect, author, contents = '' }) =>
      find(contents)
        .map(saying(before => t('Commentaire de {x} : {before}', { x: author || t('auteur inconnu'), before })))
        .map(match => ({ ...match, rects: [rect], isComment: true })),
    );

/** The answer of a field, or what a button or a stamp says, where a page shows it. */
export interface ShownAnswer {
  rect: Rect;
  answer: FormValue;
  isComment?: true;
}

export const searchAnswers =
  (find: SearchText, answersOn: (page: PageRef) => Promise<readonly ShownAnswer[]>): PageSearch =>
  async page =>
    (await answersOn(page)).flatMap(({ rect, answer, isComment }) =>
      [answer]
        .flat()
        .flatMap(answer => (typeof answer === 'string' ? find(answer) : []))
        .map(
          saying(before =>
            isComment
              ? t('Commentaire de {x} : {before}', { x: t('auteur inconnu'), before })
              : t('Champ : {before}', { before }),
          ),
        )
        .map(match => ({ ...match, rects: [rect], ...(isComment && { isComment }) })),
    );

/** In the order of the tree. */
export const searchBookmarks = (pages: Pages, tree: Bookmarks, find: SearchText) =>
  bookmarkMatches(
    tree,
    pages.map(({ id }) => id),
    title => find(title).map(saying(before => t('Signet : {before}', { before }))),
  ).map(
    ({ pageIndex, point, excerpt: match }): SearchResult => ({
      ...match,
      pageId: pages[pageIndex ?? -1]?.id ?? '',
      pageNumber: (pageIndex ?? -1) + 1,
      rects: [],
      bookmark: { point },
    }),
  );
