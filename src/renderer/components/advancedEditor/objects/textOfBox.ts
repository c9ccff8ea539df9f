import { shownPosition, typedPosition } from '../../../../core/advancedEditor/layout/textInLines';
import { partLines } from '../../../../core/advancedEditor/layout/typedPart';
import type { TextSpan } from '../../../../core/textStyle/textStyle';
import { boxInHand, type TypedBox } from '../../../state/advancedEditor/boxInHand';
import { clauseWith, copyAdded, looksInAdded } from '../../../state/typing/copiedClause';
import type { Span } from '../../../state/typing/typedHistory';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import type { BoxText } from '../../kit/typedBox/followBox';
import { joinLines } from '../../textEditing/pastedLines';
import { tellOfNotes } from '../layout/clauseNotes';
import { takeCellKey } from '../tables/cellKeys';
import { asObject, selectInBox, stepBackInBox, toggleInBox, typeInBox } from './typeBox';

/** Where it is typed, a word that is wider than its box has line feeds that the text doesn't have. */
const linesOf = ({ cell, history }: TypedBox) => partLines(history.present.box, cell);

export function shownSpan(typed: TypedBox, lines = linesOf(typed)): Span {
  const [start, end] = typed.history.present.selected;
  return [shownPosition(lines, start), shownPosition(lines, end)];
}

export function typedSpan(typed: TypedBox, [start, end]: Span): Span {
  const lines = linesOf(typed);
  return [typedPosition(lines, start), typedPosition(lines, end)];
}

function shownText(typed: TypedBox) {
  const lines = linesOf(typed);
  return { text: lines.text, selected: shownSpan(typed, lines) };
}

/** The text box or the cell that is being typed, as the text of its field. */
export function textOfBox(app: AppWindow): BoxText {
  const present = () => app.get(boxInHand).typed;
  function type(shown: Span, text: string, looks?: readonly TextSpan[]) {
    const typed = present();
    if (!typed) return;
    const [start, end] = typedSpan(typed, shown);
    // In place of a line feed that isn't there, the letter before it goes.
    const isNothing = start === end && !text && shown[0] < shown[1];
    typeInBox(app, [isNothing ? Math.max(0, start - 1) : start, end], text, looks);
  }
  return {
    present() {
      const typed = present();
      return typed ? shownText(typed) : undefined;
    },
    select(shown) {
      const typed = present();
      if (typed) selectInBox(app, typedSpan(typed, shown));
    },
    type,
    paste(span, data) {
      const text = data.getData('text/plain').replace(/\r\n?/g, '\n');
      const clause = clauseWith(app, text);
      const { cell, history } = present() ?? {};
      const box = history?.present.box;
      // In a cell, nothing pasted is raised: the text has signs for that.
      const written = clause && box?.kind === 'text' ? clause.text : text;
      // Spreadsheets end each row that they copy.
      const joined = joinLines(cell ? text.replace(/\n$/, '') : text);
      type(span, clause ? written : joined, clause && looksInAdded(clause));
      if (clause && box) tellOfNotes(app, clause, box.page, box.id);
    },
    copy(shown, data) {
      const typed = present();
      if (!typed) return;
      const object = asObject(typed.history.present.box, typed.cell);
      data.setData('text/plain', copyAdded(app, object, typedSpan(typed, shown)));
    },
    toggle: format => toggleInBox(app, format),
    step: step => void stepBackInBox(app, step),
    takeKey(press) {
      const { key, ctrlKey, isComposing } = press;
      const typed = present();
      if (typed && takeCellKey(app, press, shownText(typed))) {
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
