import { defineSlice } from '../../window/slices';

export const formDataUi = defineSlice({
  /** While the user chooses a format: how many fields the document has to export. */
  exported: null as number | null,
  /** The forms are being chosen whose answers become one file. */
  collecting: false,
});
