// The ribbon's text formats while a paragraph is selected or typed: the selected letters take what letters can have, the
// paragraph the rest.

import type { EditStyle } from '../../../core/text/edits/textEdit';
import type { TextStyle } from '../../../core/textStyle/textStyle';
import { editOf } from '../../pdf/editing/pageEditing';
import { documentState } from '../../state/document/document';
import type { BroughtInputs } from '../../state/frame/ribbonInputs';
import { printedLook } from '../../state/typing/letterLooks';
import { applyEdit, type ChosenParagraph, textEditing } from '../../state/typing/textEditing';
import { textStyles } from '../../state/typing/textStyles';
import type { AppWindow } from '../../window/appWindow';
import { returnToText } from '../kit/typedBox/takeFocus';
import { shownLook } from './shownLook';
import { restyled, restyleSelected, typedLook } from './typeParagraph';

function shownStyle(app: AppWindow, { block, edit }: ChosenParagraph): TextStyle {
  const { typed } = app.get(textEditing);
  const style = (typed ? typed.history.present.edit : edit)?.style ?? {};
  const look = typed ? typedLook(typed) : { ...printedLook(block), ...style };
  const { align = block.align, lineHeight } = style;
  return {
    ...shownLook(look, app.get(textStyles).installed),
    align: align.startsWith('distribute') ? 'justify' : (align as TextStyle['align'] & string),
    ...(lineHeight && { lineHeight }),
  };
}

function changeStyle(app: AppWindow, { pageId, block }: ChosenParagraph, patch: EditStyle) {
  const { typed } = app.get(textEditing);
  if (!typed) {
    const page = app.get(documentState).pages.find(({ id }) => id === pageId);
    return applyEdit(app, pageId, block, restyled(block, page && editOf(page, block), patch));
  }
  restyleSelected(app, patch);
  returnToText();
}

export const paragraphRibbon = (app: AppWindow, chosen: ChosenParagraph): Partial<BroughtInputs> => ({
  textStyle: shownStyle(app, chosen),
  changeTextStyle: patch => changeStyle(app, chosen, patch),
});
