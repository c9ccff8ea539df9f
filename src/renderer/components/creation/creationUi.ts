import { defineSlice } from '../../window/slices';
import type { FileToConvert } from '../files/incoming/convertFiles';

/** Files that wait for an answer of the user, whose dialog is open meanwhile. */
export const creationUi = defineSlice({
  /** One document of all, or one of each? */
  importChoice: null as readonly FileToConvert[] | null,
  /** Files that were dropped on a document: what is to become of them? */
  dropChoice: null as readonly FileToConvert[] | null,
  /** Office documents: which of their pages? */
  officeChoice: null as readonly FileToConvert[] | null,
});
