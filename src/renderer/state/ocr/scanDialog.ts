import { defineSlice } from '../../window/slices';

export const scanUi = defineSlice({ open: false });
