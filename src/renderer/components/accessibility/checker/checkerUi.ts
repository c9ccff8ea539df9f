import { defineSlice } from '../../../window/slices';

/** The dialogs that are open: the pictures are described over the results of the check. */
export const checkerUi = defineSlice({ results: false, altTexts: false });
