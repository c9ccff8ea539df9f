import { defineSlice } from '../../window/slices';

export const reviewState = defineSlice({
  /** The window takes part in a shared review that does not let this user save. */
  forbidsSaving: false,
});
