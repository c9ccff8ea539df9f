import { partLines, partText } from '../../../../core/advancedEditor/layout/typedPart';
import { boxInHand } from '../../../state/advancedEditor/boxInHand';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import type { BoxText } from '../../kit/typedBox/followBox';
import { openNextCell } from './openCell';
import { selectInBox, stepBackInBox, toggleInBox, typeInBox } from './typeBox';

/** The text box or the cell that is being typed, as the text of its field. */
export function textOfBox(app: AppWindow): BoxText {
  const typed = () => app.get(boxInHand).typed;
  return {
    present() {
      const { cell, history } = typed() ?? {};
      return history && { text: partLines(history.present.box, cell), selected: history.present.selected };
    },
    select: selected => selectInBox(app, selected),
    type: (span, text) => typeInBox(app, span, text),
    paste: (span, data) => typeInBox(app, span, data.getData('text/plain').replace(/\r\n?/g, '\n')),
    copy([start, end], data) {
      const { cell, history } = typed() ?? {};
      if (history) data.setData('text/plain', partText(history.present.box, cell).text.slice(start, end));
    },
    toggle: format => toggleInBox(app, format),
    step: step => void stepBackInBox(app, step),
    takeKey(press) {
      const { key, ctrlKey, altKey, shiftKey, isComposing } = press;
      if (key === 'Tab' && !ctrlKey && !altKey && openNextCell(app, shiftKey ? -1 : 1)) {
        press.preventDefault();
        return true;
      }
      if (isComposing || (key !== 'Escape' && !(key === 'Enter' && ctrlKey))) return false;
      press.preventDefault();
      finishTyping(app);
      return true;
    },
  };
}
