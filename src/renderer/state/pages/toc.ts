import type { TocOptions } from '../../../core/pages/toc/tocOptions';
import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';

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

/** The pages by their ids. They stay the same list while pages are only turned or read. */
export const pagesInOrder = derive(
  ({ get }) => [
    get(documentState)
      .pages.map(({ id }) => id)
      .join(),
  ],
  ids => ids.split(',').map(id => ({ id })),
);
