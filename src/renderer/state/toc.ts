import type { TocOptions } from '../../core/pages/toc/tocOptions';
import { defineSlice } from '../window/slices';

/** The table of contents that a document has. */
export interface FoundToc {
  /** Of its pages, wherever they stand. */
  ids: ReadonlySet<string>;
  /** With which it was made. */
  options: TocOptions;
}

export const tocUi = defineSlice({
  /** While its dialog is open: null for a document without one. */
  table: undefined as FoundToc | null | undefined,
});
