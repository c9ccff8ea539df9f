import type { OptimizeLevel } from '../../../core/reduction/levels';
import { defineSlice } from '../../window/slices';

export const batchDialog = defineSlice({
  open: false,
  /** Files are to be made smaller by this much. */
  optimize: null as OptimizeLevel | null,
});
