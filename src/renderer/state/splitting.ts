import { defineSlice } from '../window/slices';

/** The dialog that splits a document into several files. */
export const splittingUi = defineSlice({ open: false });
