import { defineSlice } from '../../../window/slices';

export const flattenUi = defineSlice({ open: false });
