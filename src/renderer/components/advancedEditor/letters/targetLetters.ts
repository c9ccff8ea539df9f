import type { EditStyle } from '../../../../core/text/edits/textEdit';
import type { StylePatch } from '../../../../core/textStyle/textSpans';
import { t } from '../../../i18n';
import { makeEdit } from '../../../pdf/editing/pageEditing';
import { boxInHand } from '../../../state/advancedEditor/boxInHand';
import { editorUi, say } from '../../../state/advancedEditor/editorUi';
import { cut, type LetterFormat, type LetterLook, looksOf, printedLook } from '../../../state/typing/letterLooks';
import { chosenParagraph, type TypedParagraph, textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { restyleSelected, typedLook } from '../../textEditing/typeParagraph';
import { formatInBox, looksInBox } from '../objects/typeBox';
import { formatLetters, restyleParagraph } from '../target';

export interface TargetLetters {
  /** Of the first one. */
  look: LetterLook;
  /** All of them have it. */
  have(format: LetterFormat): boolean;
  /** A part of their look. Nothing where they differ in it. */
  common<Value>(part: (look: LetterLook) => Value): Value | undefined;
}

function looksOfTyped(typed: TypedParagraph): readonly LetterLook[] {
  const { edit, selected } = typed.history.present;
  const selectedLooks = selected[0] < selected[1] ? cut(looksOf(edit, typed.block), selected) : [];
  return selectedLooks.length ? selectedLooks.map(({ style }) => style) : [typedLook(typed)];
}

/** What the commands for letters act on: those that are selected or typed next, else all of the chosen paragraph. */
export const targetLetters = derive(
  ({ get }) => [get(textEditing).typed, get(chosenParagraph), get(editorUi).box, get(boxInHand).typed],
  (typed, chosen, box, typedBox): TargetLetters | null => {
    if (typedBox) return lettersOf(looksInBox(typedBox));
    if (typed) return lettersOf(looksOfTyped(typed));
    if (!chosen || box) return null;
    const { block } = chosen;
    const looks = looksOf(makeEdit(block, chosen.edit, {}), block).map(({ style }) => style);
    return lettersOf(looks.length ? looks : [printedLook(block)]);
  },
);

function lettersOf(looks: readonly LetterLook[]): TargetLetters | null {
  const [look] = looks;
  if (!look) return null;
  return {
    look,
    have: format => looks.every(look => look[format]),
    common: part => (new Set(looks.map(part)).size === 1 ? part(look) : undefined),
  };
}

/** A key without a value takes away what they have. */
export function changeLetters(app: AppWindow, change: (letters: TargetLetters) => StylePatch<EditStyle>) {
  const letters = app.get(targetLetters);
  if (letters) formatLetters(app, change(letters));
  else say(app, t('Cliquez d’abord dans le texte.'));
}

/** Restyles the selected letters, but without a selection all of the paragraph, as the dialog "Police" says. */
export function restyleLetters(app: AppWindow, patch: StylePatch<EditStyle>) {
  if (app.get(boxInHand).typed) formatInBox(app, patch);
  else if (app.get(textEditing).typed) restyleSelected(app, patch);
  else restyleParagraph(app, patch);
  returnToText();
}
