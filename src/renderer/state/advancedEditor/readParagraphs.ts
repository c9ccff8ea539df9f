import type { PageRef } from '../../../core/document/pageRef';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

type SourcePage = Pick<PageRef, 'sourceId' | 'pageIndex'>;

const nameOf = ({ sourceId, pageIndex }: SourcePage) => `${sourceId}:${pageIndex}`;

/** The paragraphs of the pages that were near the view. Panes tell of these: no page is read for them. */
export const readParagraphs = defineSlice({ found: new Map() as ReadonlyMap<string, readonly TextBlock[]> });

export const paragraphsOf = ({ found }: ReturnType<typeof readParagraphs.load>, page: SourcePage) =>
  found.get(nameOf(page));

export function noteParagraphs(app: AppWindow, page: SourcePage, blocks: readonly TextBlock[]) {
  const { found } = app.get(readParagraphs);
  const known = found.get(nameOf(page));
  const isKnown = known?.length === blocks.length && known.every((block, at) => block === blocks[at]);
  if (!isKnown) app.set(readParagraphs, { found: new Map(found).set(nameOf(page), blocks) });
}
