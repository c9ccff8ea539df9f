import type { ChangesSince } from '../../core/revisions/changesSince';
import type { SavedVersion } from '../../core/revisions/listRevisions';
import type { DocumentFile } from '../pdf/opening/source';
import { defineSlice } from '../window/slices';

/** Since the signature of this person. */
export interface ShownChanges extends ChangesSince {
  who: string;
}

/** The versions that the document's file holds, and what has changed since one of them. */
export const versionsUi = defineSlice({
  /** "label": that of a revision to be saved. */
  open: null as 'list' | 'label' | 'changes' | null,
  /** The document's file as it was read for the list. */
  file: null as DocumentFile | null,
  /** Null while it is being read. */
  list: null as readonly SavedVersion[] | null,
  changes: null as ShownChanges | null,
});
