/*
 * Runs a text search over a set of PDFs or over the chosen indexes, and keeps what a search form
 * shows: place, query, options, progress, result, error and history. A start first has the form
 * checked by folderQueryOf, then aborts the run before it and asks either the indexes or the
 * search function it was given. A run holds its own AbortController in a shared ref, and writes
 * progress, result or error after an await just while the ref still holds that controller, so late
 * answers of an older run are dropped. The result stays as it was found; the listed order is
 * derived from it.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { FolderSearchResult, PropertyCriterion } from '../../../../core/search/fileHits';
import { exactFirst } from '../../../../core/search/findInPage';
import type { FolderQuery } from '../../../../core/search/searchContent';
import type { IndexQuery } from '../../../../core/search/textIndex/indexQuery';
import { t } from '../../../i18n';
import type { FolderSearchProgress } from '../../../pdf/fileSearch/searchFiles';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { ChosenIndexes, SearchPlace } from '../../../state/search/folderSearch';
import { clearSearchHistory, loadSearchHistory, rememberSearch } from '../../../state/search/search';
import { folderQueryOf, NO_CHOICES } from './folderQuery';

export interface FolderSearching {
  preset: SearchPlace | null;
  /** Others than before take the place of what stands in the field. */
  words: string;
  indexes: ChosenIndexes | null;
  search(
    files: SearchPlace['files'],
    query: FolderQuery,
    onProgress: (progress: FolderSearchProgress, soFar: FolderSearchResult | null) => void,
    signal: AbortSignal,
  ): Promise<FolderSearchResult>;
}

/** What is sought and where, the search that is under way, and what it has found. The last one that was begun counts. */
export function useFolderSearch({ preset, words, indexes, search }: FolderSearching) {
  const [place, setPlace] = useState<SearchPlace | null>(null);
  const [query, setQuery] = useState('');
  const [choices, setChoices] = useState(NO_CHOICES);
  const [criteria, setCriteria] = useState<readonly PropertyCriterion[]>([]);
  const [chosenMode, setIndexMode] = useState<IndexQuery['mode'] | null>(null);
  const [history, setHistory] = useState(loadSearchHistory);
  const [progress, setProgress] = useState<FolderSearchProgress | null>(null);
  const [result, setResult] = useState<FolderSearchResult | null>(null);
  const [error, setError] = useState('');
  const running = useRef<AbortController | null>(null);
  // Aborts without emptying the ref: the aborted run still counts as the latest, so its own
  // finally takes the progress away.
  const stop = () => running.current?.abort();
  // A chosen mode has no effect while there are no indexes: the value is then null and the files
  // are searched.
  const indexMode = indexes && chosenMode;

  // An effect event, so that the effect below runs for another preset and not for each render that
  // makes a new stop().
  const takePreset = useEffectEvent((preset: SearchPlace) => {
    stop();
    setPlace(preset);
    setIndexMode(null);
    setResult(null);
    setError('');
  });
  useEffect(() => {
    if (preset) takePreset(preset);
  }, [preset]);
  useEffect(() => {
    if (words) setQuery(words);
  }, [words]);
  useEffect(() => () => running.current?.abort(), []);

  /** `none` is said where there are no files. */
  async function choosePlace(picked: Promise<SearchPlace | null>, none = t('Aucun PDF à cet endroit.')) {
    setError('');
    try {
      const chosen = await picked;
      // Null leaves the place as it was. A place without files does too, but says why.
      if (chosen?.files.length) setPlace(chosen);
      else if (chosen) setError(none);
    } catch (error) {
      setError(describeLoadError(error));
    }
  }

  async function start() {
    const asked = folderQueryOf({ query, choices, criteria, indexMode, hasPlace: !!place });
    // A string is the reason why nothing can be sought. Returning before stop() lets a refused
    // query leave the running search and its result alone.
    if (typeof asked === 'string') return setError(asked);

    setError('');
    setHistory(rememberSearch(query));
    stop();
    const current = new AbortController();
    running.current = current;
    setResult(null);
    // Files are not counted beforehand for an index search, so its total begins at 0.
    const known = indexMode ? [] : (place?.files ?? []);
    setProgress({ done: 0, total: known.length, found: 0, current: '' });
    const isLatest = () => running.current === current;
    function show(progress: FolderSearchProgress, soFar: FolderSearchResult | null) {
      if (!isLatest()) return;
      setProgress(progress);
      // Progress may come without hits; what was listed before then stays.
      if (soFar) setResult(soFar);
    }
    // An index gets the text as typed together with the mode, so the parsed terms and expression
    // are left out for it.
    const { terms, expression, ...rest } = asked;
    try {
      // A place that can be listed anew is, just before the search: if it held 3 files and now()
      // tells 4, the 4 are searched and the place is replaced.
      const present = indexMode ? null : await place?.now?.();
      if (!isLatest()) return;
      if (present) setPlace(present);
      const files = present?.files ?? known;
      const found =
        indexes && indexMode
          ? await indexes.search({ mode: indexMode, text: query, ...rest }, current.signal)
          : await search(files, asked, show, current.signal);
      if (isLatest()) setResult(found);
    } catch (error) {
      if (isLatest()) setError(describeLoadError(error));
    } finally {
      // Without this check, an older run that ends late would take away the progress of the one
      // that followed it.
      if (isLatest()) setProgress(null);
    }
  }

  const putsExactFirst = choices.fuzzy && choices.exactOnTop;
  const shown = useMemo(
    () => result && (putsExactFirst ? { ...result, hits: exactFirst(result.hits) } : result),
    [result, putsExactFirst],
  );

  return {
    place,
    choosePlace,
    query,
    setQuery,
    choices,
    setChoices,
    criteria,
    setCriteria,
    /** Null while files are searched. */
    indexMode,
    setIndexMode,
    history,
    // The state was read from storage once, at mounting, so both have to be emptied.
    forgetHistory() {
      clearSearchHistory();
      setHistory([]);
    },
    start,
    stop,
    progress,
    /** As it was found. */
    result,
    /** As it is listed. */
    shown,
    error,
    setError,
  };
}

export type FolderSearch = ReturnType<typeof useFolderSearch>;
