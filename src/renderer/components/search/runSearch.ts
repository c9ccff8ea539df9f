import type { SearchResult } from '../../pdf/search';
import { documentState, sourceLookup } from '../../state/document';
import { NO_SEARCH, type SearchChoices, searchState } from '../../state/search';
import { loadBookmarks } from '../../state/sourceLists';
import { viewer } from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';
import { derive, during } from '../../window/slices';

/** Between two reports of what has been found so far. */
const REPORT_MS = 200;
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

/**
 * The results come page by page, and the first is shown as soon as it is found. A `refresh` after a change of the
 * document replaces them at its end, and leaves the view where it is.
 */
export async function runSearch(app: AppWindow, query: string, choices: SearchChoices, refresh = false) {
  if (!query.trim()) return clearSearch(app);
  const { pages } = app.get(documentState);
  const running = new AbortController();
  const { signal } = running;
  app.get(searchState).running?.abort();
  app.set(searchState, {
    ...(!refresh && NO_SEARCH),
    searched: { query, choices },
    running,
    done: 0,
    total: pages.length,
  });

  const { exactFirst, planOf, scanDocument, searchBookmarks } = await import('./searching');
  if (signal.aborted) return;
  const { terms, search, incomplete } = planOf(query, choices);
  app.set(searchState, { incomplete });
  const titles = choices.inBookmarks ? searchBookmarks(pages, await loadBookmarks(app), terms, choices) : [];
  const found = titles.filter(({ pageNumber }) => pageNumber === 0);
  const arranged = () => (choices.fuzzy && choices.exactOnTop ? exactFirst(found) : [...found]);
  let reportedAt = performance.now();

  function report(done: number) {
    reportedAt = performance.now();
    app.set(searchState, { done, ...(!refresh && { results: arranged() }) });
    const { active, results } = app.get(searchState);
    // An exact one may still come before it.
    const [first] = results;
    const isFinal = done === pages.length || !(choices.exactOnTop && first?.excerpt.approximate);
    if (!refresh && !active && first && isFinal) showResult(app, first);
  }

  function onPage(results: readonly SearchResult[], done: number) {
    const hadNone = found.length === 0;
    for (const result of [...titles.filter(({ pageNumber }) => pageNumber === done), ...results]) found.push(result);
    if ((hadNone && found.length) || performance.now() - reportedAt > REPORT_MS) report(done);
  }

  try {
    await scanDocument(pages, app.get(sourceLookup), search, { onPage, signal });
    report(pages.length);
    if (refresh) keepPlace(app, arranged());
  } catch (error) {
    if (!signal.aborted) throw error;
  } finally {
    if (!signal.aborted) app.set(searchState, { running: null });
  }
}

function keepPlace(app: AppWindow, results: readonly SearchResult[]) {
  const { results: before, active } = app.get(searchState);
  const index = active ? before.indexOf(active) : 0;
  app.set(searchState, { results, active: results[index] ?? results.at(-1) ?? null });
}

export function showResult(app: AppWindow, result: SearchResult) {
  app.set(searchState, { active: result });
  const { pageId, bookmark, rects } = result;
  const index = app.get(documentState).pages.findIndex(({ id }) => id === pageId);
  if (index < 0) return;
  if (rects[0]) viewer(app)?.scrollToRect(index, rects[0]);
  else viewer(app)?.showPage(index, bookmark?.point);
}

/** To the next result or the one before, going round at the ends. */
export function stepResult(app: AppWindow, step: 1 | -1) {
  const { results, active } = app.get(searchState);
  const next = results.at(active ? (results.indexOf(active) + step) % results.length : Math.min(step, 0));
  if (next) showResult(app, next);
}

const searchedThings = derive(
  ({ get }) => [get(documentState).pages, get(documentState).extras.outline],
  (...things) => things,
);

/** Keeps the results true to the document. */
export function followDocument(app: AppWindow) {
  const first = app.get(searchedThings);
  return during(
    app,
    searchedThings,
    things => things !== first && things,
    (_, signal) => {
      const timer = setTimeout(() => {
        const { searched } = app.get(searchState);
        if (searched) void runSearch(app, searched.query, searched.choices, true);
      }, REFRESH_MS);
      signal.addEventListener('abort', () => clearTimeout(timer));
    },
  );
}
