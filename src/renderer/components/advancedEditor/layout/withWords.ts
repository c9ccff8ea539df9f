/*
 * Puts words at the start of a paragraph as a text edit, on top of the edit that the paragraph may
 * already have.
 */
import type { PageRef } from '../../../../core/document/pageRef';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { ArrivalPage } from '../../../state/advancedEditor/textFlow';
import { replaceLetters } from '../../../state/typing/letterLooks';
import { withEdit } from '../../../state/typing/textEditing';

/** With words of the page before at the beginning of a paragraph. */
export function withWords(page: PageRef, { block, words }: NonNullable<ArrivalPage['begins']>): PageRef {
  // The empty range [0, 0] replaces nothing: "of it" with "the end" becomes "the end of it".
  const edit = replaceLetters(makeEdit(block, editOf(page, block), { pushes: true }), block, [0, 0], `${words} `);
  return withEdit([page], page.id, edit, block)[0] ?? page;
}
