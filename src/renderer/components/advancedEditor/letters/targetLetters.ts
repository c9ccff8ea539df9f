import type { StylePatch } from '../../../../core/addedObjects/textSpans';
import type { EditStyle } from '../../../../core/text/edits/textEdit';
import { t } from '../../../i18n';
import { makeEdit } from '../../../pdf/editing/pageEditing';
import { editorUi, say } from '../../../state/advancedEditor/editorUi';
import { chosenParagraph, textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { haveFormat, type LetterFormat, type LetterLook, looksOf, printedLook } from '../../textEditing/letterLooks';
import { hasFormat, restyleSelected, typedLook } from '../../textEditing/typeParagraph';
import { lettersInBox } from '../objects/typeBox';
import { formatLetters, restyleParagraph } from '../target';

export interface TargetLetters {
  /** Of the first one. */
  look: LetterLook;
  /** All of them have it. */
  have(format: LetterFormat): boolean;
}

/**
 * What the commands for letters act on: those that are selected or typed next, else all of the chosen paragraph. An
 * added box has its own, see `lettersInBox`.
 */
export const targetLetters = derive(
  ({ get }) => [get(textEditing).typed, get(chosenParagraph), get(editorUi).box],
  (typed, chosen, box): TargetLetters | null => {
    if (typed) return { look: typedLook(typed), have: format => hasFormat(typed, format) };
    if (!chosen || box) return null;
    const { block } = chosen;
    const edit = makeEdit(block, chosen.edit, {});
    const looks = looksOf(edit, block);
    return {
      look: looks[0]?.style ?? printedLook(block),
      have: format => haveFormat(looks, [0, edit.text.length], format),
    };
  },
);

/** A key without a value takes away what they have. */
export function changeLetters(app: AppWindow, change: (letters: TargetLetters) => StylePatch<EditStyle>) {
  const letters = app.get(targetLetters) ?? lettersInBox(app);
  if (letters) formatLetters(app, change(letters));
  else say(app, t('Cliquez d’abord dans le texte.'));
}

/** The same, but without a selection all of the paragraph, as the dialog "Police" says. */
export function restyleLetters(app: AppWindow, patch: StylePatch<EditStyle>) {
  if (app.get(textEditing).typed) restyleSelected(app, patch);
  else restyleParagraph(app, patch);
  returnToText();
}
