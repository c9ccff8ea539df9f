import { itemsBelow } from '../../../core/advancedEditor/textRules/countedItems';
import type { PageRef } from '../../../core/document/pageRef';
import { printedText } from '../../../core/text/edits/makeEdit';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { remapRanges } from '../../../core/textStyle/textSpans';
import { unlessEmpty } from '../../../shared/compact';
import { editOf, makeEdit } from '../../pdf/editing/pageEditing';

export const textNow = (page: PageRef, block: TextBlock) => editOf(page, block)?.text ?? block.flowText;

export interface ParagraphEdit {
  block: TextBlock;
  edit: TextEdit;
}

/** Of the paragraphs of a page, those that go on counting after an edited one that has got more items, or fewer. */
export function countedOn(
  page: PageRef,
  blocks: readonly TextBlock[],
  { block, edit }: ParagraphEdit,
): ParagraphEdit[] {
  const at = blocks.findIndex(({ key }) => key === block.key);
  const before = editOf(page, block)?.text ?? printedText(edit);
  if (at < 0 || !(before + edit.text).includes('\n')) return [];
  const below = blocks.slice(at + 1).filter(block => textNow(page, block).trim());
  const texts = itemsBelow(
    before,
    edit.text,
    below.map(block => textNow(page, block)),
  );
  return texts.map((text, index) => {
    const other = below[index] as TextBlock;
    const known = editOf(page, other);
    const charStyles = unlessEmpty(remapRanges(textNow(page, other), text, known?.charStyles ?? []));
    return { block: other, edit: makeEdit(other, known, { text, charStyles, pushes: true }) };
  });
}
