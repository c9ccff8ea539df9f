import { defineSlice } from '../../window/slices';

export const formDataUi = defineSlice({
  /** While the user chooses a format: how many fields the document has, and how many of them are marked for redaction. */
  exported: null as { fieldCount: number; redactedCount: number } | null,
  /** The forms are being chosen whose answers become one file. */
  collecting: false,
});
