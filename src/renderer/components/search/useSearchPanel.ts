import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { allOff } from '../../../shared/signal';
import {
  type Asked,
  clearSearchHistory,
  loadSearchHistory,
  NO_CHOICES,
  rememberSearch,
  type SearchChoices,
  searchRequest,
  searchState,
} from '../../state/search/search';
import { useAppWindow, useSlice } from '../../window/hooks';
import { USUAL_PATTERNS } from './PatternsBox';
import { clearSearch, followDocument, readAhead, runSearch, stepResult } from './runSearch';

/** What the panel of searches knows and does. */
export function useSearchPanel() {
  const app = useAppWindow();
  const { searched, running, done, total } = useSlice(searchState);
  const { request, forRedaction, typed } = useSlice(searchRequest);
  const [choices, setChoices] = useState(NO_CHOICES);
  const [showsPatterns, setShowsPatterns] = useState(false);
  const [patternsOpen, setPatternsOpen] = useState(true);
  const [patterns, setPatterns] = useState(USUAL_PATTERNS);
  const [history, setHistory] = useState(loadSearchHistory);
  const field = useRef<HTMLInputElement>(null);
  /** For a redaction nothing that tells the same may be left out, unless the user says so. */
  const everywhere = { ...choices, comments: true, inBookmarks: true };

  function ask(asked: Pick<Asked, 'query' | 'patterns'>, how = choices) {
    // The results need the room.
    setPatternsOpen(false);
    void runSearch(app, { ...asked, choices: how, forRedaction });
  }
  function search(query: string, how?: SearchChoices) {
    // What is to be redacted, or was, must not stay in a list.
    if (!forRedaction) setHistory(rememberSearch(query));
    ask({ query }, how);
  }

  const answer = useEffectEvent(({ text }: NonNullable<typeof request>) => {
    field.current?.focus();
    field.current?.select();
    if (!text) return;
    app.set(searchRequest, { typed: text });
    search(text, forRedaction ? everywhere : choices);
  });
  // A panel that was left open comes back with the next document: there the cursor is the document's.
  useEffect(() => void (request && answer(request)), [request]);
  const followMode = useEffectEvent((isForRedaction: boolean) => {
    if (!isForRedaction) return;
    setChoices(everywhere);
    setPatternsOpen(!searched && !request?.text);
    if (searched) void runSearch(app, { ...searched, choices: everywhere, forRedaction }, true);
  });
  useEffect(() => followMode(forRedaction), [forRedaction]);
  useEffect(
    () =>
      allOff(readAhead(app), followDocument(app), () => {
        clearSearch(app);
        app.set(searchRequest, { request: null, forRedaction: false, typed: '' });
      }),
    [app],
  );

  return {
    field,
    typed,
    forRedaction,
    choices,
    history,
    write(typed: string) {
      app.set(searchRequest, { typed });
      if (!typed) clearSearch(app);
    },
    /** Looks for what is typed or, once that has been found, goes to the next result or the one before. */
    enter: (step: 1 | -1) =>
      searched?.query === typed && (running || done === total) ? stepResult(app, step) : search(typed),
    choose(name: keyof SearchChoices, on: boolean) {
      const changed = { ...choices, [name]: on };
      setChoices(changed);
      if (searched && !searched.patterns) search(searched.query, changed);
    },
    forgetHistory() {
      clearSearchHistory();
      setHistory([]);
      // The button goes with the list.
      field.current?.focus();
    },
    showsPatterns,
    showPatterns(on: boolean) {
      setShowsPatterns(on);
      setPatternsOpen(on);
    },
    /** For the box of patterns. */
    patterns: {
      choice: patterns,
      onChange: setPatterns,
      open: patternsOpen,
      onOpen: setPatternsOpen,
      onSearch: (asked: Asked['patterns']) => ask({ query: '', patterns: asked }),
    },
  };
}

export type SearchPanelState = ReturnType<typeof useSearchPanel>;
