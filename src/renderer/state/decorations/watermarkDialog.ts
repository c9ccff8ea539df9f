import { defineSlice } from '../../window/slices';

export const watermarkDialog = defineSlice({ isOpen: false });
