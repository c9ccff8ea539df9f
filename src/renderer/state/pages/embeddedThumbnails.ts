import { defineSlice } from '../../window/slices';

export const embeddedThumbnails = defineSlice({
  /** Of the pages in the file that have a thumbnail there, while the dialog about them is open. */
  count: null as number | null,
  /** The same number since a save has changed it, by the `edition` of the document. */
  saved: null as { edition: number; count: number } | null,
});
