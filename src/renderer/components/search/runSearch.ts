import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { answerAt } from '../../../core/forms/formValue';
import { groupBy } from '../../../shared/groupBy';
import type { SearchResult } from '../../pdf/reading/search';
import type { textsShown as TextsShown } from '../../pdf/reading/textsShown';
import { documentState, sourceLookup } from '../../state/document/document';
import { loadBookmarks } from '../../state/document/sourceLists';
import { readForms } from '../../state/forms/forms';
import { formWidgets } from '../../state/forms/formWidgets';
import { type Asked, NO_SEARCH, searchState } from '../../state/search/search';
import { viewer, viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { derive, during, until } from '../../window/slices';

/** Between two reports of what has been found so far. */
const REPORT_MS = 500;
/** A burst of changes of the document gives one new search. */
const REFRESH_MS = 400;

export function clearSearch(app: AppWindow) {
  app.get(searchState).running?.abort();
  app.set(searchState, NO_SEARCH);
}

/** What has been found stays. */
export function stopSearch(app: AppWindow) {
  app.get(searchState).running?.abort();
  app.set(searchState, { running: null });
}

function answersShown(app: AppWindow, textsShown: typeof TextsShown) {
  const [widgetsOf, sourceOf] = [app.get(formWidgets), app.get(sourceLookup)];
  const { formValues } = app.get(documentState).extras;
  return async (page: PageRef) => {
    const widgets = widgetsOf(page) ?? [];
    const answers = widgets.map(({ name, rect, value }) => ({ rect, answer: answerAt(formValues, name) ?? value }));
    return [...answers, ...(await textsShown(page, sourceOf(page.sourceId), widgets))];
  };
}

/** Long files are read while one still types. What it answers ends that. */
export function readAhead(app: AppWindow) {
  const closed = new AbortController();
  void import('./searching').then(({ beginningAt, readForSearch }) => {
    if (closed.signal.aborted) return;
    const pages = beginningAt(app.get(documentState).pages, app.get(viewPosition).current);
    closed.signal.addEventListener('abort', readForSearch(pages, app.get(sourceLookup)));
  });
  return () => closed.abort();
}

/**
 * The results come page by page, beginning at the one in view, and the first is shown as soon as it is found. A `refresh`
 * after a change of the document replaces them at its end, and leaves the view where it is.
 */
export async function runSearch(app: AppWindow, asked: Asked, refresh = false) {
  const { query, choices, patterns, forRedaction } = asked;
  if (!query.trim() && !patterns?.ids.length && !patterns?.masks.length) return clearSearch(app);
  const { pages } = app.get(documentState);
  const { current } = app.get(viewPosition);
  const running = new AbortController();
  const { signal } = running;
  app.get(searchState).running?.abort();
  app.set(searchState, {
    ...(!refresh && NO_SEARCH),
    searched: asked,
    running,
    done: 0,
    total: pages.length,
    looked: null,
    pages,
  });

  const { badlyRead, exactFirst, planOf, scanDocument, searchBookmarks, textsShown, unreadScans } = await import(
    './searching'
  );
  if (signal.aborted) return;
  // A file that our reader can't open can't be redacted either.
  if (forRedaction) await readForms(app).catch(console.error);
  if (signal.aborted) return;
  const { search, inText, incomplete } = planOf(asked, forRedaction ? answersShown(app, textsShown) : undefined);
  app.set(searchState, { incomplete });
  const titles = choices.inBookmarks ? searchBookmarks(pages, await loadBookmarks(app), inText) : [];
  const isThorough = !!(forRedaction || patterns);
  const unread = refresh && !isThorough ? [...app.get(searchState).unread] : [];
  /** In the order in which the pages are read. */
  const found: SearchResult[] = [];
  const isRanked = choices.fuzzy && choices.exactOnTop;
  const arranged = () => {
    const inOrder = found.toSorted((a, b) => a.pageNumber - b.pageNumber);
    return isRanked ? exactFirst(inOrder) : inOrder;
  };
  const unreadInOrder = () => unread.toSorted((a, b) => a - b);
  let reportedAt = performance.now();

  function report(done: number) {
    reportedAt = performance.now();
    app.set(searchState, { done, ...(!refresh && { results: arranged(), unread: unreadInOrder() }) });
    const [first] = isRanked ? exactFirst(found) : found;
    // An exact one may still come before it.
    const isFinal = done === pages.length || !(isRanked && first?.excerpt.approximate);
    if (!refresh && !app.get(searchState).active && first && isFinal) showResult(app, first);
  }

  function onPage(results: readonly SearchResult[], done: number, isUnread: boolean, page: number) {
    if (isUnread) unread.push(page);
    const hadNone = found.length === 0;
    // Those that lead to no page stand before the first.
    const ofPage = titles.filter(({ pageNumber }) => pageNumber === page || (page === 1 && pageNumber === 0));
    for (const result of [...ofPage, ...results]) found.push(result);
    if ((hadNone && found.length) || performance.now() - reportedAt > REPORT_MS) report(done);
  }

  function onLook(looked: number) {
    if (signal.aborted || performance.now() - reportedAt < REPORT_MS) return;
    reportedAt = performance.now();
    app.set(searchState, { looked });
  }

  try {
    await scanDocument(pages, app.get(sourceLookup), search, {
      onPage,
      signal,
      from: current,
      isThorough,
    });
    report(pages.length);
    if (refresh) keepPlace(app, arranged(), unreadInOrder());
    if (isThorough) {
      app.set(searchState, { looked: 0 });
      const numbers = await badlyRead(pages, app.get(sourceLookup), signal, onLook);
      app.set(searchState, { badlyRead: numbers.filter(number => !unread.includes(number)) });
    }
  } catch (error) {
    if (!signal.aborted) throw error;
  } finally {
    if (!signal.aborted) app.set(searchState, { running: null });
  }
  if (isThorough || signal.aborted) return;
  // What has been found is there by now: nobody waits for this.
  const scans = await unreadScans(pages, app.get(sourceLookup));
  const { searched, pages: searchedPages } = app.get(searchState);
  if (searched === asked && searchedPages === pages) app.set(searchState, { unread: scans });
}

/** In points: a page that is read anew has its letters about where they were. */
const SAME_PLACE = 2;

/** Tells what a result has become after a change of the document: the same text at the same place of the same page. */
function successorsOf(results: readonly SearchResult[]) {
  const textOf = ({ pageId, excerpt }: SearchResult) => `${pageId} ${excerpt.match}`;
  const byText = groupBy(results, textOf);
  return (before: SearchResult) =>
    byText
      .get(textOf(before))
      ?.find(({ rects }) =>
        (rects[0] ?? []).every((side, index) => Math.abs(side - (before.rects[0]?.[index] ?? side)) < SAME_PLACE),
      );
}

function keepPlace(app: AppWindow, results: readonly SearchResult[], unread: readonly number[]) {
  const { results: before, active, unticked } = app.get(searchState);
  const successorOf = successorsOf(results);
  const index = active ? before.indexOf(active) : 0;
  app.set(searchState, {
    results,
    unread,
    active: (active && successorOf(active)) ?? results[index] ?? results.at(-1) ?? null,
    unticked: new Set(Array.from(unticked).flatMap(result => successorOf(result) ?? [])),
  });
}

export function showResult(app: AppWindow, result: SearchResult) {
  app.set(searchState, { active: result });
  const { pageId, bookmark, rects } = result;
  const index = app.get(documentState).pages.findIndex(({ id }) => id === pageId);
  if (index < 0) return;
  if (rects[0]) viewer(app)?.scrollToRect(index, rects[0]);
  else viewer(app)?.showPage(index, bookmark?.point);
}

export function tickResult(app: AppWindow, result: SearchResult, on: boolean) {
  const unticked = new Set(app.get(searchState).unticked);
  if (on) unticked.delete(result);
  else unticked.add(result);
  app.set(searchState, { unticked });
}

/** To the next result or the one before, going round at the ends. */
export function stepResult(app: AppWindow, step: 1 | -1) {
  const { results, active } = app.get(searchState);
  const next = results.at(active ? (results.indexOf(active) + step) % results.length : Math.min(step, 0));
  if (next) showResult(app, next);
}

const searchedThings = derive(
  ({ get }) => [get(documentState).pages, get(documentState).extras.outline, get(documentState).extras.formValues],
  (...things) => things,
);

const hasSamePages = (before: Pages, now: Pages) =>
  before.length === now.length && before.every(({ id }, index) => id === now[index]?.id);

/** Keeps the results true to the document. */
export function followDocument(app: AppWindow) {
  const first = app.get(searchedThings);
  return during(
    app,
    searchedThings,
    things => things !== first && things,
    ([pages], signal) => {
      const timer = setTimeout(async () => {
        // Such as comments, which are read after a file has opened: the search of a long one would begin again.
        if (hasSamePages(app.get(searchState).pages, pages)) await until(app, searchState, ({ running }) => !running);
        const { searched } = app.get(searchState);
        if (searched && !signal.aborted) void runSearch(app, searched, true);
      }, REFRESH_MS);
      signal.addEventListener('abort', () => clearTimeout(timer));
    },
  );
}
