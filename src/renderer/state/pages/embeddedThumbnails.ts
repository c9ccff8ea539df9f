import { defineSlice } from '../../window/slices';

export const embeddedThumbnails = defineSlice({
  /** Of the pages in the file that have a thumbnail there, while the dialog about them is open. */
  count: null as number | null,
});
