import { startsSentence } from '../../../../core/advancedEditor/textRules/startsSentence';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { textEditing } from '../../../state/typing/textEditing';
import { isInOuterLine, selectionIn } from '../../kit/typedBox/boxPlaces';
import { leaveByKey } from '../../kit/typedBox/leaveByKey';
import type { TypingHabits } from '../../textEditing/paragraphBox';
import { joinLines } from '../../textEditing/pastedLines';
import { typeLetters } from '../../textEditing/typeParagraph';
import { endItem, goOnInList, keepTypedMark, strikeItems } from '../formats/goOnInList';
import { bringNotes, copyNotes } from '../layout/clauseNotes';
import { FormatEntries } from './FormatEntries';
import { goOn } from './goOn';

/** Other control characters than line breaks have no letters. */
const asTyped = (text: string) =>
  text
    .replace(/\r\n?|[\f\v\x85\u2028\u2029]/g, '\n')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: U+000E ends a column
    .replace(/[\0-\x08\x0f-\x1f\x7f]/g, '');

/** A paragraph typed as in a word processor: what was typed stays, and the caret goes on to the text around. */
export const EDITOR_TYPING: TypingHabits = {
  pasted: text => joinLines(asTyped(text)),
  canGiveUp: false,
  MenuEntries: FormatEntries,

  typed: (app, before, letters) =>
    app.get(advancedPrefs).autoCap && /^\p{Ll}$/u.test(letters) && startsSentence(before)
      ? letters.toLocaleUpperCase('fr')
      : letters,

  entered: keepTypedMark,
  struck: strikeItems,
  copied: copyNotes,
  brought: bringNotes,

  takeKey(app, press) {
    const { key, ctrlKey, altKey, shiftKey } = press;
    if (press.isComposing || altKey) return false;
    if (key === 'Escape' || (key === 'Enter' && ctrlKey)) return leaveByKey(app, press, true);
    const { typed } = app.get(textEditing);
    if (!typed || shiftKey) return false;
    const { selected } = typed.history.present;
    if (key === 'Tab' && !ctrlKey) {
      typeLetters(app, selected, '\t');
      keepTypedMark(app);
    } else if (key === 'Enter') {
      if (!goOnInList(app)) return false;
    } else if (key === 'Backspace' && !ctrlKey) {
      if (!endItem(app)) return false;
    } else if (!leadsOut(press, typed.history.present.edit.text.length)) return false;
    else void goOn(app, key);
    press.preventDefault();
    return true;
  },
};

/** The caret can go no further that way in its own paragraph. */
function leadsOut({ key, ctrlKey, currentTarget }: KeyboardEvent, length: number) {
  const box = currentTarget as HTMLElement;
  const [start, end] = selectionIn(box) ?? [];
  if (start === undefined || start !== end) return false;
  if (ctrlKey) return (key === 'Home' && start === 0) || (key === 'End' && end === length);
  if (key === 'ArrowLeft') return start === 0;
  if (key === 'ArrowRight') return end === length;
  return (key === 'ArrowUp' && isInOuterLine(box, 'first')) || (key === 'ArrowDown' && isInOuterLine(box, 'last'));
}
