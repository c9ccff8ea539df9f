// The ribbon's text formats while a paragraph is selected or typed: the selected letters take what letters can have, the
// paragraph the rest.

import type { TextStyle } from '../../../core/addedObjects/textStyle';
import { fontFamilyName, spacedFontName } from '../../../core/pdfFonts/fontNames';
import type { EditStyle } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/textBlocks';
import { compact } from '../../../shared/compact';
import { editOf } from '../../pdf/editing/pageEditing';
import { documentState } from '../../state/document/document';
import type { BroughtInputs } from '../../state/frame/ribbonInputs';
import { applyEdit, type ChosenParagraph, textEditing } from '../../state/typing/textEditing';
import { textStyles } from '../../state/typing/textStyles';
import type { AppWindow } from '../../window/appWindow';
import { returnToText } from '../kit/typedBox/takeFocus';
import { restyled, restyleSelected, typedLook } from './typeParagraph';

/** The page's own font by its name, which the list may not have. */
function familyOf({ family, fontName }: EditStyle, block: TextBlock, installed: readonly string[]) {
  if (family) return family;
  const name = spacedFontName(fontFamilyName(fontName ?? block.fontName));
  const isStandard = /^(?:helvetica|times|courier)$/i.test(name) || !name;
  return isStandard ? block.family : (installed.find(other => other.toLowerCase() === name.toLowerCase()) ?? name);
}

function shownStyle(app: AppWindow, { block, edit }: ChosenParagraph): TextStyle {
  const { typed } = app.get(textEditing);
  const style = (typed ? typed.history.present.edit : edit)?.style ?? {};
  const {
    bold,
    italic,
    color,
    size = block.fontSize,
    ...look
  } = typed ? typedLook(typed) : { ...block, family: undefined, size: block.fontSize, ...style };
  const { align = block.align, lineHeight } = style;
  const { underline, underlineStyle, strike, script, outline, outlineColor, charSpacing, hScale } = look as EditStyle;
  return compact({
    family: familyOf(look as EditStyle, block, app.get(textStyles).installed),
    size: Math.round(size * 2) / 2,
    bold: !!bold,
    italic: !!italic,
    color: color ?? block.color,
    align: align.startsWith('distribute') ? 'justify' : align,
    lineHeight,
    underline,
    underlineStyle,
    strike,
    script,
    outline,
    outlineColor,
    charSpacing,
    hScale,
  } as TextStyle);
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
