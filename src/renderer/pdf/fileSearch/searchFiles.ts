import type { FolderSearchResult } from '../../../core/search/fileHits';
import type { FolderQuery } from '../../../core/search/searchContent';
import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';
import type { SearchedFile } from './fileReader';
import { type FileSource, inFileWorkers } from './inFileWorkers';

export interface FolderSearchProgress {
  /** Files. */
  done: number;
  total: number;
  /** Hits. */
  found: number;
  /** Of the file that was begun last; empty at the end. */
  current: string;
}

/** More help nobody, and would fill the memory. */
const MOST_HITS = 100_000;
/** Between two reports. */
const REPORT_MS = 200;

/**
 * Searches files as they are on the disk, several at a time. The results come in the order of the files: `onProgress` gets
 * those that are sure to stay first. Once `signal` is aborted, what has been found is the answer.
 */
export async function searchFiles(
  source: FileSource<FileReference>,
  files: readonly FileReference[],
  query: FolderQuery,
  onProgress: (progress: FolderSearchProgress, soFar: FolderSearchResult) => void,
  signal: AbortSignal,
): Promise<FolderSearchResult> {
  const answers: (SearchedFile | Error | undefined)[] = files.map(() => undefined);
  const tooMany = new AbortController();
  let reportedAt = 0;
  let [done, found, current] = [0, 0, ''];
  /** Those before it are all there. */
  let gap = 0;
  const first: FolderSearchResult = { hits: [], errors: [], stopped: false };

  function add(result: FolderSearchResult, index: number) {
    const answer = answers[index];
    const { name } = files[index] as FileReference;
    if (answer instanceof Error) result.errors.push({ name, message: answer.message });
    else if (answer?.trouble) result.errors.push({ name, message: answer.trouble });
    if (answer && 'hits' in answer) for (const hit of answer.hits) result.hits.push(hit);
  }
  function report() {
    if (performance.now() - reportedAt < REPORT_MS) return;
    for (; answers[gap]; gap++) add(first, gap);
    onProgress({ done, total: files.length, found, current }, { ...first, hits: [...first.hits] });
    reportedAt = performance.now();
  }

  const stopped = await inFileWorkers<FileReference, SearchedFile>(files, {
    ...source,
    prepare: worker => worker.lookFor(query),
    ask: (worker, file, bytes) => worker.search(file, bytes),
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
