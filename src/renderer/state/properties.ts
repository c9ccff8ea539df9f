import { defineSlice } from '../window/slices';

/** Of the document. */
export const propertiesDialog = defineSlice({ open: false });
