import type { IndexSummary } from '../../pdf/fileSearch/indexKeeper';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { type IndexListEntry, loadIndexList, saveIndexList } from './indexList';

/** The full-text indexes that the user knows. */
export const textIndexState = defineSlice({
  isManaged: false,
  list: [] as readonly IndexListEntry[],
  /** By location: what has been read so far, and null for what can't be. */
  read: new Map() as ReadonlyMap<string, IndexSummary | null>,
});

/** Other tabs change the same list. */
export function changeIndexList(app: AppWindow, change: (list: readonly IndexListEntry[]) => IndexListEntry[]) {
  const list = change(loadIndexList());
  saveIndexList(list);
  app.set(textIndexState, { list });
}

/** Of the index within the document: null until its files have been looked through. */
export type OtherIndexes = 'none' | 'stale' | 'other' | null;

export const embeddedIndexState = defineSlice({ isShown: false, others: null as OtherIndexes });
