import type { SearchResult } from '../pdf/search';
import type { AppWindow } from '../window/appWindow';
import { defineSlice } from '../window/slices';
import { panelState } from './panels';
import { readStoredJson, removeStored, writeStoredJson } from './storage';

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

export const NO_SEARCH = {
  /** What is being searched, or was last. */
  searched: null as { query: string; choices: SearchChoices } | null,
  results: [] as readonly SearchResult[],
  /** The one that the user stands on. */
  active: null as SearchResult | null,
  /** While pages are being read. */
  running: null as AbortController | null,
  /** Of so many pages; fewer than all once the user has stopped it. */
  done: 0,
  total: 0,
  /** It could not be read as an expression, and was searched as it stands. */
  incomplete: false,
};

/** For as long as the search panel is open. */
export const searchState = defineSlice(NO_SEARCH);

/** Each is another one: the search field takes the keyboard, and searches the text if there is one. */
export const searchRequest = defineSlice({ request: null as { text?: string } | null });

export function searchFor(app: AppWindow, text?: string) {
  app.set(searchRequest, { request: { text } });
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
