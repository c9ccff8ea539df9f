import type { FolderSearchResult } from '../../../core/search/fileHits';
import type { FolderQuery } from '../../../core/search/searchContent';
import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';
import { handOver } from '../workers/handOver';
import type { SearchedFile } from './fileReader';
import { type FileSource, inFileWorkers } from './inFileWorkers';

export interface FolderSearchProgress {
  /** Files. */
  done: number;
  total: number;
  /** Hits. */
  found: number;
  /** The name of the file that was begun last; empty at the end. */
  current: string;
}

/** More hits help nobody, and would fill the memory. */
const MOST_HITS = 100_000;
/** Between two reports, and between two that bring results. */
const [REPORT_MS, RESULTS_MS] = [200, 1000];

/**
 * Searches files as they are on the disk, several at a time. The results come in the order of the files: now and then
 * `onProgress` gets those that are sure to stay first. Once `signal` is aborted, what has been found is the answer.
 */
export async function searchFiles(
  source: FileSource<FileReference>,
  files: readonly FileReference[],
  query: FolderQuery,
  onProgress: (progress: FolderSearchProgress, soFar: FolderSearchResult | null) => void,
  signal: AbortSignal,
): Promise<FolderSearchResult> {
  const answers: (SearchedFile | Error | undefined)[] = files.map(() => undefined);
  const tooMany = new AbortController();
  let [reportedAt, shownAt] = [0, 0];
  let [done, found, current] = [0, 0, ''];
  /** The first file without an answer. */
  let gap = 0;
  const first: FolderSearchResult = { hits: [], errors: [], stopped: false };

  function add(result: FolderSearchResult, index: number) {
    const answer = answers[index];
    const { name } = files[index] as FileReference;
    if (answer instanceof Error) result.errors.push({ name, message: answer.message, isUnread: true });
    else if (answer?.trouble) result.errors.push({ name, message: answer.trouble });
    if (answer && 'hits' in answer) for (const hit of answer.hits) result.hits.push(hit);
  }
  function report() {
    const now = performance.now();
    if (now - reportedAt < REPORT_MS) return;
    reportedAt = now;
    onProgress({ done, total: files.length, found, current }, now - shownAt < RESULTS_MS ? null : newResults(now));
  }
  function newResults(now: number) {
    const before = first.hits.length;
    for (; answers[gap]; gap++) add(first, gap);
    if (first.hits.length === before) return null;
    shownAt = now;
    return { ...first, hits: [...first.hits] };
  }

  const stopped = await inFileWorkers<FileReference, SearchedFile>(files, {
    ...source,
    prepare: call => call('lookFor', query),
    ask: (call, file, { bytes, gaps }) => call('search', file, handOver(bytes), gaps),
    onStart(file) {
      current = file.name;
      report();
    },
    onEnd(index, answer) {
      answers[index] = answer;
      done++;
      if ('hits' in answer) found += answer.hits.length;
      if (found > MOST_HITS) tooMany.abort();
      report();
    },
    signal: AbortSignal.any([signal, tooMany.signal]),
  }).then(
    () => false,
    error => {
      if (signal.aborted || tooMany.signal.aborted) return true;
      throw error;
    },
  );

  const result: FolderSearchResult = { hits: [], errors: [], stopped };
  for (const index of answers.keys()) add(result, index);
  if (tooMany.signal.aborted)
    result.errors.push({ name: t('Recherche'), message: t('trop de résultats : précisez ce que vous cherchez') });
  return result;
}
