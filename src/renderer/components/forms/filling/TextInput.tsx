import {
  type ClipboardEvent,
  type FocusEvent,
  type FormEvent,
  type KeyboardEvent,
  type RefObject,
  useRef,
} from 'react';
import { isSameAnswer } from '../../../../core/forms/formValue';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { afterTyping } from '../../../state/forms/afterTyping';
import { answerQuietly } from '../../../state/forms/answerQuietly';
import { finishAnswer, typeAnswer, writtenAt } from '../../../state/forms/formFilling';
import { setNotice } from '../../../state/frame/status';
import { useAppWindow } from '../../../window/hooks';
import { Proposals } from '../../kit/controls/Proposals';
import { consume, PROPOSING } from '../../kit/keys/focus';
import type { ControlParts } from './Control';
import { fitLines, textStyle } from './controlStyle';
import { proposalsFor } from './proposalsFor';
import { currentValue, textsOf } from './takeAnswer';
import { useProposing } from './useProposing';
import { useShown } from './useShown';

type Field = HTMLInputElement | HTMLTextAreaElement;

const isOverfull = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }: Field) =>
  scrollWidth > clientWidth + 1 || scrollHeight > clientHeight + 1;

/**
 * Numbers are mostly copied with blanks between their digits, for which a field may have no room. False where the end is
 * lost all the same.
 */
function pasteWhole(paste: ClipboardEvent<Field>) {
  const { maxLength, value, selectionStart, selectionEnd } = paste.currentTarget;
  const copied = paste.clipboardData.getData('text/plain');
  const room = maxLength - value.length + (selectionEnd ?? 0) - (selectionStart ?? 0);
  if (maxLength < 0 || copied.length <= room) return true;
  const text = copied.trim();
  const number = text.replace(/\s/g, '');
  const isNumber = number.replace(/\D/g, '').length > number.length / 2;
  const fitting = text.length > room && isNumber ? number : text;
  if (fitting.length > room) return false;
  paste.preventDefault();
  document.execCommand('insertText', false, fitting);
  return true;
}

/** A field in which a text is written. The document gets it once the field is left. */
export function TextInput({ frame, widget, at, value, isPictured, attributes }: ControlParts) {
  const app = useAppWindow();
  const field = useRef<Field>(null);
  /** The user has chosen it, by a press or before he looked at another window or a dialog. */
  const hasOwnSelection = useRef(false);
  const { name, multiline, comb, maxLen, inputFormat, password, options, style } = widget;
  const place = { pageId: frame.page.id, at, widget };
  const answer = () => currentValue(app.get(documentState).extras.formValues, name, widget.value);
  const proposing = useProposing(field, widget);
  const { proposed } = proposing;

  const show = () => {
    if (!field.current) return;
    const isFocused = document.activeElement === field.current;
    const written = writtenAt(app, place)?.text;
    const texts = textsOf(widget, answer());
    const isSeenBelow = isPictured && written === undefined && isSameAnswer(answer(), value);
    put(field.current, written ?? (isFocused ? texts.typed : texts.shown.text));
    field.current.classList.toggle('pictured', isSeenBelow);
    const isRed = texts.shown.red && !isFocused && !isSeenBelow && written === undefined;
    field.current.style.color = isRed ? '#ff0000' : '';
  };
  useShown(name, show);

  function put(field: Field, text: string) {
    if (field.value !== text) field.value = text;
    Object.assign(field.style, textStyle(frame, widget, attributes.style, text));
    if (!style.size && field instanceof HTMLTextAreaElement) fitLines(field, frame.scale);
  }

  function write(text: string) {
    if (field.current) put(field.current, text);
    typeAnswer(app, place, text === textsOf(widget, answer()).typed ? null : text);
    proposing.follow(text);
  }

  function takeEscape(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey } = press;
    if (key !== 'Escape' || ctrlKey || altKey || metaKey || !writtenAt(app, place)) return;
    consume(press.nativeEvent);
    typeAnswer(app, place, null);
    show();
  }

  const common = {
    ...attributes,
    spellCheck: !inputFormat && !comb,
    // What is kept of a formatted answer may be shorter than what is typed.
    maxLength: maxLen && !inputFormat ? maxLen : undefined,
    onPointerDown: () => {
      hasOwnSelection.current = true;
    },
    onFocus() {
      show();
      // The text may be another than was shown, so the browser's own selection is gone.
      if (!hasOwnSelection.current) field.current?.select();
    },
    onBlur({ relatedTarget }: FocusEvent) {
      const left = field.current;
      const isElsewhere = document.activeElement === left;
      // Who only looks at another window, or prints, goes on where he was.
      hasOwnSelection.current = isElsewhere || !!relatedTarget?.closest('[aria-modal]');
      if (!left || isElsewhere) return;
      proposing.end();
      const isWritten = !!writtenAt(app, place);
      answerQuietly(app, name, () => finishAnswer(app));
      if (!isWritten) return;
      // To ask at once would have the page laid out once more, and an amount is not yet shown with its sign. The answer itself
      // takes what the status bar says away; what is refused has been told.
      requestAnimationFrame(() => !writtenAt(app, place) && isCut(left) && afterTyping(sayIsCut));
    },
    onInput({ nativeEvent }: FormEvent) {
      const { isTrusted, inputType } = nativeEvent as InputEvent;
      // The browser's undo goes on from the field where it was asked for to those left before, whose answers are given.
      if (isTrusted && inputType?.startsWith('history')) return show();
      const text = field.current?.value ?? '';
      // Cells of a spreadsheet come with tabs between them.
      write(multiline ? text : text.replaceAll('\t', ' '));
      if (!multiline) proposing.soon();
    },
    onPaste: (paste: ClipboardEvent<Field>) => void (pasteWhole(paste) || sayIsCut()),
    onKeyDown: takeEscape,
  };
  // In cells, the room behind the last character counts as a part of the text.
  const isCut = (left: Field) => (comb ? left.value.length > maxLen : isOverfull(left));
  const sayIsCut = () =>
    setNotice(app, t('Réponse trop longue pour son champ : la fin ne sera ni visible ni imprimée.'));

  if (multiline) return <textarea {...common} ref={field as RefObject<HTMLTextAreaElement>} />;
  return (
    <>
      <input
        {...common}
        {...(options.length > 0 && PROPOSING)}
        ref={field as RefObject<HTMLInputElement>}
        type={password ? 'password' : 'text'}
        autoComplete={password ? 'new-password' : 'off'}
        // With the last cell filled, its caret would push the others away.
        onScroll={comb ? event => event.currentTarget.scrollTo(0, 0) : undefined}
        onKeyDownCapture={({ key }) => (key === 'ArrowDown' || key === 'ArrowUp') && proposing.atOnce()}
        onClickCapture={options.length > 0 ? proposing.atOnce : undefined}
      />
      {proposed && (
        <Proposals
          field={field as RefObject<HTMLInputElement>}
          text={proposed.text}
          isTyped={proposed.isTyped}
          write={write}
          entries={(typed, all) => proposalsFor(widget, all ? '' : typed)}
          byClick={options.length > 0}
          above={!options.length}
        />
      )}
    </>
  );
}
