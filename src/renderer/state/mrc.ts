/*
 * One open flag for the window, which starts out false.
 */
import { defineSlice } from '../window/slices';

export const mrcUi = defineSlice({ open: false });
