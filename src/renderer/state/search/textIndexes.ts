import type { IndexSummary } from '../../pdf/fileSearch/indexKeeper';
import { defineSlice } from '../../window/slices';

/** The full-text indexes that the user knows. */
export const textIndexState = defineSlice({
  isManaged: false,
  /** By location: what has been read so far, and null for what can't be. */
  read: new Map() as ReadonlyMap<string, IndexSummary | null>,
});

/** Of the index within the document: null until its files have been looked through. */
export type OtherIndexes = 'none' | 'stale' | 'other' | null;

export const embeddedIndexState = defineSlice({ isShown: false, others: null as OtherIndexes });
