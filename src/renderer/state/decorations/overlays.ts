import { defineSlice } from '../../window/slices';

/** The dialogs of letterheads and imported layers. */
export const overlaysUi = defineSlice({
  /** The list of them, unless there is none; or the editor of one, by its index in the list. */
  opening: null as 'list' | { index: number; layerMode: boolean } | null,
});
