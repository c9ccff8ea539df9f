import { createElement } from 'react';
import type { TextStyle } from '../../../core/textStyle/textStyle';
import { type BroughtInputs, ribbonInputs } from '../../state/frame/ribbonInputs';
import { fontDialog } from '../../state/typing/fontDialog';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { STANDARD_FAMILIES } from '../kit/controls/standardFamilies';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { focusText } from '../kit/typedBox/takeFocus';

const FontDialog = lateDialog(() => import('./FontDialog'));

function FontHost() {
  const app = useAppWindow();
  const question = useSlice(fontDialog, ({ question }) => question);
  function close() {
    app.set(fontDialog, { question: null });
    focusText();
  }
  return question && createElement(FontDialog, { ...question, onClose: close });
}

/** For the text that the ribbon formats. */
function openFontDialog(app: AppWindow) {
  const { textStyle, systemFonts = [] } = app.get(ribbonInputs);
  if (!textStyle) return;
  app.set(fontDialog, {
    question: {
      style: textStyle,
      families: [...STANDARD_FAMILIES, ...systemFonts.map(id => ({ id, label: id }))],
      apply: patch => app.get(ribbonInputs).changeTextStyle?.(patch as Partial<TextStyle>),
    },
  });
}

export const fontDialogFeature: Feature = {
  dialogs: { font: FontHost },
  ribbon: derive(
    app => [app],
    (app): Partial<BroughtInputs> => ({ openFontDialog: () => openFontDialog(app) }),
  ),
};
