import { nextFontSize } from '../../../../core/advancedEditor/textRules/paragraphStyles';
import type { LetterFormat } from '../../../state/typing/letterLooks';
import type { AppWindow } from '../../../window/appWindow';
import type { EditorTools } from '../tools';
import { copyText, cutText, pasteText } from './clipboard';
import { togglePainter } from './painter';
import { changeLetters } from './targetLetters';

const toggle = (format: LetterFormat) => (app: AppWindow) =>
  changeLetters(app, letters => ({ [format]: !letters.have(format) }));

const resize = (direction: number) => (app: AppWindow) =>
  changeLetters(app, ({ look }) => ({ size: nextFontSize(look.size, direction) }));

const toggleScript = (script: 'super' | 'sub') => (app: AppWindow) =>
  changeLetters(app, ({ look }) => ({ script: look.script === script ? undefined : script }));

/** What looks and moves letters. */
export const letterTools: EditorTools = {
  bold: toggle('bold'),
  italic: toggle('italic'),
  underline: toggle('underline'),
  strike: toggle('strike'),
  superscript: toggleScript('super'),
  subscript: toggleScript('sub'),
  growFont: resize(1),
  shrinkFont: resize(-1),
  cut: cutText,
  copy: copyText,
  paste: pasteText,
  painter: togglePainter,
};
