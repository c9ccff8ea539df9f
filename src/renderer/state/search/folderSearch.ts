import type { FolderSearchResult } from '../../../core/search/fileHits';
import type { IndexQuery } from '../../../core/search/textIndex/indexQuery';
import type { FileReference } from '../../platform/batch';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

/** The files that are searched. */
export interface SearchPlace {
  files: readonly FileReference[];
  /** For the user. */
  where: string;
  /** Of a place whose files come and go: what it has now. */
  now?(): Promise<SearchPlace>;
}

export const folderSearchUi = defineSlice({
  /** Null until it is first opened: from then on it keeps what it found, and goes on searching, while it is hidden. */
  isOpen: null as boolean | null,
  /** Each choice is a new object, which takes the place of the files that were chosen. */
  preset: null as SearchPlace | null,
  /** The last words that came along from the document: others take the place of what stands in the field. */
  words: '',
});

export const searchInFiles = (app: AppWindow, preset?: SearchPlace) =>
  app.set(folderSearchUi, { isOpen: true, ...(preset && { preset: { ...preset } }) });

/** Of the update of an index. */
export interface IndexingProgress {
  done: number;
  total: number;
}

/** The indexes that the user has chosen. */
export interface ChosenIndexes {
  names: readonly string[];
  fileCount: number;
  /** Shows the dialog in which they are chosen. */
  manage(): void;
  /** Answers what could not be done, as sentences. */
  update(onProgress: (progress: IndexingProgress) => void, signal: AbortSignal): Promise<string>;
  search(query: IndexQuery, signal?: AbortSignal): Promise<FolderSearchResult>;
}

/** Null as long as no indexes can be searched. */
export const chosenIndexes = defineSlice({ indexes: null as ChosenIndexes | null });
