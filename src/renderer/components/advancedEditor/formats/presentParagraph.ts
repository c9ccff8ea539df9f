import { frameKey, type ParagraphMark } from '../../../../core/advancedEditor/additions/advancedExtras';
import { isList, linesWith } from '../../../../core/advancedEditor/textRules/lists';
import type { EditStyle } from '../../../../core/text/edits/textEdit';
import { makeEdit } from '../../../pdf/editing/pageEditing';
import { additions } from '../../../state/advancedEditor/editorUi';
import { chosenParagraph, textEditing } from '../../../state/typing/textEditing';
import type { Span } from '../../../state/typing/typedHistory';
import { derive } from '../../../window/slices';
import type { Target } from '../target';

export interface PresentParagraph extends Target {
  mark: ParagraphMark;
  /** While it is typed. */
  selected?: Span;
}

/** One object, so that nothing is counted anew at each key. */
const NO_MARK: ParagraphMark = {};

/** What commands act on, with all that was set for it. */
export const presentParagraph = derive(
  ({ get }) => [get(textEditing).typed, get(chosenParagraph), get(additions).paragraphs],
  (typed, chosen, marks): PresentParagraph | null => {
    const stored = (pageId: string, block: Target['block']) => marks[frameKey(pageId, block)] ?? NO_MARK;
    if (typed) {
      const { pageId, block, history } = typed;
      const { edit, selected, mark = stored(pageId, block) } = history.present;
      return { pageId, block, edit, selected, mark };
    }
    if (!chosen) return null;
    const { pageId, block } = chosen;
    return { pageId, block, edit: makeEdit(block, chosen.edit, {}), mark: stored(pageId, block) };
  },
);

export const alignOf = ({ block, edit }: Target): NonNullable<EditStyle['align']> => edit.style?.align ?? block.align;

/** Of the lines in which letters are selected, or else of all. */
export const listedPart = ({ edit, selected = [0, 0] }: PresentParagraph) => linesWith(edit.text, selected);

export const isListed = (paragraph: PresentParagraph | null, kind: 'bullet' | 'number') =>
  !!paragraph && isList(paragraph.edit.text.slice(...listedPart(paragraph)), kind, paragraph.mark.level);
