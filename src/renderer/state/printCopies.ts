// Copies for printers, engineers and the patent office.
import type { StandardExportReport } from '../../core/standards/copies/printCopy';
import { defineSlice } from '../window/slices';

export const printCopies = defineSlice({
  /** The standard is being chosen. */
  standardOpen: false,
  /** Of the copy that was just saved. */
  standardReport: null as { location: string; report: StandardExportReport } | null,
});
