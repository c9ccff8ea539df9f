import type { Pages } from '../../../core/document/pageList';
import type { RedactPatternId } from '../../../core/search/redactPatterns';
import type { SearchResult } from '../../pdf/reading/search';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, storedSlice } from '../../window/slices';
import { panelState } from '../frame/panels';
import { readStored, readStoredJson, removeStored, writeStored, writeStoredJson } from '../storage/storage';

export const NO_CHOICES = {
  caseSensitive: false,
  wholeWord: false,
  /** Several texts, between semicolons. */
  multiple: false,
  fuzzy: false,
  exactOnTop: false,
  operators: false,
  comments: false,
  inBookmarks: false,
};

export type SearchChoices = typeof NO_CHOICES;

export interface Asked {
  /** Empty where forms are looked for. */
  query: string;
  choices: SearchChoices;
  /** Personal data, and texts of a form. */
  patterns?: { ids: readonly RedactPatternId[]; masks: readonly string[] };
  /** What is found is to be redacted: nothing that the page shows may be left out. */
  forRedaction?: boolean;
}

/** Further results are only marked on their pages. */
export const MOST_LISTED = 1000;

export const NO_SEARCH = {
  /** What is being searched, or was last. */
  searched: null as Asked | null,
  results: [] as readonly SearchResult[],
  /** The one that the user stands on. */
  active: null as SearchResult | null,
  /** While pages are being read. */
  running: null as AbortController | null,
  /** Of so many pages; fewer than all once the user has stopped it. */
  done: 0,
  total: 0,
  /** Once all are searched: of how many the scans have been looked at for text that was recognised badly. */
  looked: null as number | null,
  /** As the document had them when it began. */
  pages: [] as Pages,
  /** The results that are not to be marked. */
  unticked: new Set() as ReadonlySet<SearchResult>,
  /** The numbers of the pages without text that can be searched. */
  unread: [] as readonly number[],
  /** The numbers of the scans of which a part was not recognised, or badly. Only for who redacts. */
  badlyRead: [] as readonly number[],
  /** The text could not be read as an expression, and was searched as it stands. */
  incomplete: false,
};

/** For as long as the search panel is open. */
export const searchState = defineSlice(NO_SEARCH);

export const searchRequest = defineSlice({
  /** Each request is a new object: the search field takes the keyboard, and searches the text if there is one. */
  request: null as { text?: string } | null,
  /** What is found can be redacted, and not commented on. The searched texts are not remembered. */
  forRedaction: false,
  /** What stands in the search field. */
  typed: '',
});

const OPTIONS_SHOWN = 'ostrel.recherche.options';

export const searchOptions = storedSlice(
  () => ({ shown: readStored(OPTIONS_SHOWN) === '1' }),
  ({ shown }) => writeStored(OPTIONS_SHOWN, shown ? '1' : '0'),
);

export function searchFor(app: AppWindow, text?: string, forRedaction = false) {
  app.set(searchRequest, { request: { text }, forRedaction });
  app.set(panelState, { open: 'search' });
}

const HISTORY = 'quorvin-pdf.searchHistory';
const MOST_REMEMBERED = 15;

/** The latest first. */
export function loadSearchHistory(): string[] {
  const stored = readStoredJson(HISTORY);
  return (Array.isArray(stored) ? stored : []).filter(entry => typeof entry === 'string').slice(0, MOST_REMEMBERED);
}

export function rememberSearch(query: string) {
  if (!query.trim()) return loadSearchHistory();
  const history = [...new Set([query.trim(), ...loadSearchHistory()])].slice(0, MOST_REMEMBERED);
  writeStoredJson(HISTORY, history);
  return history;
}

export const clearSearchHistory = () => removeStored(HISTORY);
