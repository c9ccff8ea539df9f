import { defineSlice } from '../../window/slices';

/** What is shown of the words that were recognised. */
export const recognition = defineSlice({
  /** Over the pictures of their pages. */
  shown: false,
  /** The user goes through the doubtful ones. */
  verifying: false,
});
