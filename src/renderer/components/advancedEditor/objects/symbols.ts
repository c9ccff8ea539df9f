import { t } from '../../../i18n';
import { boxInHand } from '../../../state/advancedEditor/boxInHand';
import { say } from '../../../state/advancedEditor/editorUi';
import { textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { typeLetters } from '../../textEditing/typeParagraph';
import { typeInBox } from './typeBox';

/** In the order of the dialog. */
export const SYMBOLS = [
  '€£$¥©®™°§¶',
  '«»“”‘’—–…•·',
  'œŒæÆÉÈÊÀÇÔÎÙßñÑäöüÄÖÜ¿¡',
  '≤≥≠≈±×÷√∞%‰½¼¾²³µ',
  'ΩπαβΔΣ',
  '→←↑↓↔⇒',
  '✓✗★☐☑♦◆■□●○',
  '†‡№',
].flatMap(run => [...run]);

/** In the paragraph, the text box or the cell that is being typed, in place of what is selected there. */
export function insertSymbol(app: AppWindow, symbol: string): boolean {
  const paragraph = app.get(textEditing).typed;
  const box = app.get(boxInHand).typed;
  if (paragraph) typeLetters(app, paragraph.history.present.selected, symbol);
  else if (box) typeInBox(app, box.history.present.selected, symbol);
  else say(app, t('Symbole : cliquez d’abord dans le texte, à l’endroit voulu.'));
  return !!paragraph || !!box;
}
