import { t } from '../../../i18n';
import { say } from '../../../state/advancedEditor/editorUi';
import { fontDialog } from '../../../state/typing/fontDialog';
import type { AppWindow } from '../../../window/appWindow';
import { STANDARD_FAMILIES } from '../../kit/controls/standardFamilies';
import { shownLook } from '../../textEditing/shownLook';
import { restyleLetters, targetLetters } from './targetLetters';
import type { FontChoices } from './useFontChoices';

/** For the letters that are selected, or typed next. */
export function openFontDialog(app: AppWindow, { installed, ofPage, change }: FontChoices) {
  const letters = app.get(targetLetters);
  if (!letters) return say(app, t('Cliquez d’abord dans le texte.'));
  app.set(fontDialog, {
    question: {
      style: shownLook(letters.look, installed),
      families: [...STANDARD_FAMILIES, ...[...ofPage, ...installed].map(id => ({ id, label: id }))],
      apply: ({ family, ...patch }) => restyleLetters(app, { ...patch, ...(family && change(family)) }),
    },
  });
}
