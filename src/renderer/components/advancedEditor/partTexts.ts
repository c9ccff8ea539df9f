import { isBeside } from '../../../core/advancedEditor/layout/columns';
import { extentsAt } from '../../../core/advancedEditor/layout/pushes';
import type { Rect } from '../../../core/geometry/geometry';
import { setTextEdit } from '../../../core/opening/pageEdits';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { editBox, editOf, makeEdit, pageTextBlocks } from '../../pdf/editing/pageEditing';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';

/** In font sizes, between two paragraphs that have lain over each other. */
const GAP = 1;
/** In font sizes: lines that are set solid share less. */
const SHARED = 0.25;

const lettersOf = (text: string) => text.replace(/\s+/g, '');
export const hasText =
  (text: string) =>
  ({ flowText }: TextBlock) =>
    lettersOf(flowText) === lettersOf(text);

/** Whether it begins within the upper one. */
const isUnder = ([left, bottom, right, top]: Rect, { bbox: [x1, , x2, high], fontSize }: TextBlock) =>
  x1 < right && x2 > left && high < top && high > bottom + SHARED * fontSize;

/** What has grown pushes nothing that stands beside it, and so what lies over each other is taken for. */
const liesBeside = (upper: TextBlock, next: TextBlock) => isBeside(extentsAt(upper.bbox, 0), extentsAt(next.bbox, 0));

/**
 * For a text that lies over the next one in the document's own file: that one gets as much space before it as it takes to be
 * read, and what follows goes down with it.
 */
export async function partTexts(app: AppWindow, pageId: string, isUpper: (block: TextBlock) => boolean) {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.doc.source(page.sourceId);
  if (!source) return;
  const blocks = await pageTextBlocks(source, page.pageIndex);
  const upper = blocks.find(isUpper);
  if (!upper) return;
  const [next] = blocks
    .filter(block => block !== upper && !block.angle && isUnder(upper.bbox, block))
    .sort((a, b) => b.bbox[3] - a.bbox[3]);
  if (!next) return;
  const edit = editOf(page, upper);
  const box = edit && (await editBox(source, page.pageIndex, edit));
  const [, bottom] = box && liesBeside(upper, next) ? box : upper.bbox;
  if (!app.get(documentState).beforeDraft) return;
  const spaceBefore = Math.round(next.bbox[3] - bottom + GAP * next.fontSize);
  app.doc.update(pages => {
    const present = pages.find(({ id }) => id === pageId);
    const edit = present && editOf(present, next);
    return setTextEdit(pages, pageId, makeEdit(next, edit, { style: { ...edit?.style, spaceBefore } }));
  });
}
