// What the editor's commands act on: the paragraph that is being typed, or the one that was typed last.

import type { EditStyle, TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { StylePatch } from '../../../core/textStyle/textSpans';
import { makeEdit } from '../../pdf/editing/pageEditing';
import { boxInHand } from '../../state/advancedEditor/boxInHand';
import { applyEdit, chosenParagraph, textEditing } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { returnToText } from '../kit/typedBox/takeFocus';
import { formatTyped, type Rewritten, restyled, rewriteTyped } from '../textEditing/typeParagraph';
import { formatInBox } from './objects/typeBox';

export interface Target {
  pageId: string;
  block: TextBlock;
  /** As it is now, what is being typed included. */
  edit: TextEdit;
}

export function targetParagraph(app: AppWindow): Target | null {
  const { typed } = app.get(textEditing);
  if (typed) return { pageId: typed.pageId, block: typed.block, edit: typed.history.present.edit };
  const chosen = app.get(chosenParagraph);
  return chosen && { ...chosen, edit: makeEdit(chosen.block, chosen.edit, { pushes: true }) };
}

/** As one step. Answers false where there is no paragraph. */
export function changeParagraph(
  app: AppWindow,
  change: (edit: TextEdit, block: TextBlock) => TextEdit,
  more: Rewritten = {},
): boolean {
  const target = targetParagraph(app);
  if (!target) return false;
  const { pageId, block, edit } = target;
  if (app.get(textEditing).typed) rewriteTyped(app, change, more);
  else applyEdit(app, pageId, block, change(edit, block), more.mark);
  returnToText();
  return true;
}

/** Of the whole paragraph. A key without a value gives back what the page has. */
export const restyleParagraph = (app: AppWindow, patch: StylePatch<EditStyle>) =>
  changeParagraph(app, (edit, block) => restyled(block, edit, patch));

/** The selected letters, or those that are typed next. */
export function formatLetters(app: AppWindow, patch: StylePatch<EditStyle>) {
  if (app.get(boxInHand).typed) {
    formatInBox(app, patch);
    returnToText();
    return true;
  }
  if (!app.get(textEditing).typed) return restyleParagraph(app, patch);
  formatTyped(app, patch);
  returnToText();
  return true;
}
