/*
 * Connects the shared text box with the text typed on the page. The box reads text and selection
 * through present and hands each input back as a call to editTyped, which holds the logic; no text
 * is kept here.
 */
import { textBetween } from '../../../../core/comments/text/typedText';
import { typing } from '../../../state/typing/commentTyping';
import type { AppWindow } from '../../../window/appWindow';
import type { BoxText } from '../../kit/typedBox/followBox';
import { leaveByKey } from '../../kit/typedBox/leaveByKey';
import { onPage, selectTyped, stepBack, toggleTyped, typeText } from './editTyped';
import { copyText, pastedText } from './pastedText';

/** The text box or callout that is being written, as the text of its box. */
export function writtenBox(app: AppWindow): BoxText {
  // Looks the typing up anew at each call, so that a box kept for long never works on an old text.
  const present = () => onPage(app.get(typing).typed)?.history.present;
  return {
    present() {
      const { comment, selected } = present() ?? {};
      return comment && selected && { text: comment.contents, selected };
    },
    select: selected => selectTyped(app, selected),
    type: (span, text) => typeText(app, span, text),
    paste: (span, data) => typeText(app, span, pastedText(data)),
    copy(span, data) {
      const { comment } = present() ?? {};
      if (comment) copyText(data, textBetween(comment, ...span));
    },
    // 'sup' and 'sub' are two values of one key and so exclude each other; another format is its
    // own key, 'bold' giving { bold: true }.
    toggle: format => toggleTyped(app, format === 'sup' || format === 'sub' ? { script: format } : { [format]: true }),
    step: step => stepBack(app, step),
    takeKey: press => leaveByKey(app, press),
  };
}
