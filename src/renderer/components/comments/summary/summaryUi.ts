import { defineSlice } from '../../../window/slices';

export const summaryUi = defineSlice({ open: false });
