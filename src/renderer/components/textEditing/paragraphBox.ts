import { authorRights } from '../../state/document/protection';
import { textEditing } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import type { BoxText } from '../kit/typedBox/followBox';
import { leaveByKey } from '../kit/typedBox/leaveByKey';
import { openNext } from './openNext';
import { formatTyped, hasFormat, selectTyped, stepBack, typedLook, typeLetters } from './typeParagraph';

/** The lines of a text are those of the page that it comes from. Only an empty one between them ends a paragraph. */
export const asParagraph = (text: string) =>
  text
    .trim()
    .replace(/\r\n?/g, '\n')
    .split(/\n\s*\n/)
    .map(part => part.replace(/(?<=\p{L})-\n(?=\p{Ll})/gu, '').replace(/\s*\n\s*/g, ' '))
    .join('\n');

/** Before the space with which the line ends: what is typed there belongs to its last word. */
function moveToLineEnd(isSelecting: boolean) {
  const selection = getSelection();
  const how = isSelecting ? 'extend' : 'move';
  selection?.modify(how, 'forward', 'lineboundary');
  const { focusNode, focusOffset = 0 } = selection ?? {};
  const row = focusNode?.parentElement?.closest('.typed-paragraph > div');
  const isSpace = focusNode instanceof Text && focusNode.data.charAt(focusOffset - 1) === ' ';
  if (isSpace && row?.nextElementSibling) selection?.modify(how, 'backward', 'character');
  return true;
}

/** The paragraph that is being typed, as the text of its box. */
export function paragraphBox(app: AppWindow): BoxText {
  const present = () => app.get(textEditing).typed?.history.present;
  return {
    present() {
      const { edit, selected } = present() ?? {};
      return edit && selected && { text: edit.text, selected };
    },
    select: selected => selectTyped(app, selected),
    type: (span, text) => typeLetters(app, span, text),
    paste: (span, data) => typeLetters(app, span, asParagraph(data.getData('text/plain'))),
    copy([start, end], data) {
      if (app.get(authorRights).copying) data.setData('text/plain', present()?.edit.text.slice(start, end) ?? '');
      else data.clearData();
    },
    toggle(format) {
      const { typed } = app.get(textEditing);
      if (!typed) return;
      if (format === 'sup' || format === 'sub') {
        const script = format === 'sup' ? 'super' : 'sub';
        return formatTyped(app, { script: typedLook(typed).script === script ? undefined : script });
      }
      formatTyped(app, { [format]: !hasFormat(typed, format) });
    },
    step: step => stepBack(app, step),
    takeKey(press) {
      const { key, shiftKey, ctrlKey, altKey } = press;
      if (ctrlKey || altKey || (key !== 'Tab' && key !== 'End')) return leaveByKey(app, press);
      press.preventDefault();
      if (key === 'End') return moveToLineEnd(shiftKey);
      void openNext(app, shiftKey ? -1 : 1);
      return true;
    },
  };
}
