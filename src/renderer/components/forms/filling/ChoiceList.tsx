/*
 * Shows a choice field of a form as a select element whose state is set by hand: `show` writes the
 * current answer into it, and a user's choice goes through `choose` to onAnswer. For a combo box,
 * keys and the mouse open a ProposalList in place of the browser's list. Both are filled from the
 * same options and extra entries.
 */
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { type FormValue, isSameAnswer } from '../../../../core/forms/formValue';
import { documentState } from '../../../state/document/document';
import { answerQuietly } from '../../../state/forms/answerQuietly';
import { useAppWindow } from '../../../window/hooks';
import { ProposalList } from '../../kit/controls/ProposalList';
import { consume } from '../../kit/keys/focus';
import type { ControlParts } from './Control';
import { textStyle } from './controlStyle';
import { currentValue, textsOf } from './takeAnswer';
import { useShown } from './useShown';

/** A form may have a hundred lists of all countries, which would hold up its page. */
const MANY = 50;
/** Until then a space belongs to the name that is being typed: "New York". */
const TYPING_MS = 900;

/** The browser lets keys choose in it. Its own list would take what lies under a pointer that only rests there. */
export function ChoiceList({ frame, widget, value, isPictured, onAnswer, attributes }: ControlParts) {
  const app = useAppWindow();
  const { name, options, multiSelect, combo } = widget;
  // Gives a list in every case: an array is copied, while false, null or an empty text become one
  // empty text.
  const chosenIn = (value: FormValue) => (typeof value === 'object' ? [...value] : [String(value || '')]);
  const chosen = chosenIn(value);
  const isListed = (text: string) => options.some(option => option.value === text);
  // An answer outside the options still needs an entry to be shown. With "Paris" unlisted this
  // gives "" and "Paris"; the Set keeps "" from standing twice when nothing is chosen. Multiple
  // choice needs no empty entry, as it can have nothing selected.
  const others = multiSelect ? [] : [...new Set(['', ...chosen])].filter(text => !isListed(text));

  const field = useRef<HTMLSelectElement>(null);
  const list = useId();
  // Longer lists render just their chosen options until the field gets the focus.
  const [isReady, setReady] = useState(options.length <= MANY);
  const [isOpen, setOpen] = useState(false);
  const lastLetter = useRef(0);
  // ProposalList is given labels and answers with an index, so this order must be the one used
  // when reading the choice back.
  const entries = [...others.map(text => ({ value: text, label: text })), ...options];

  // Reads the answer from the document's state instead of `value`, which is only as recent as the
  // last rendering.
  const show = () => {
    if (!field.current) return;
    const answer = currentValue(app.get(documentState).extras.formValues, name, widget.value);
    const present = chosenIn(answer);
    if (multiSelect) for (const option of field.current.options) option.selected = present.includes(option.value);
    else if (field.current.value !== present[0]) field.current.value = present[0] ?? '';
    // The picture below shows `value`; once the answer differs from it, the class has to go.
    const isSeenBelow = isPictured && isSameAnswer(answer, value);
    field.current.classList.toggle('pictured', isSeenBelow);
    const { text } = textsOf(widget, answer).shown;
    Object.assign(field.current.style, textStyle(frame, widget, attributes.style, text));
  };
  useShown(name, show);
  const choose = (answer: FormValue) => answerQuietly(app, name, () => onAnswer(name, answer));

  // Options and `present` come from the rendered value, so pending updates are brought in before
  // the list opens.
  function toggle() {
    // What it shows as chosen may have been so for a moment only.
    app.catchUp();
    setOpen(!isOpen);
  }

  function takeKey(press: KeyboardEvent) {
    const { key, altKey, ctrlKey, metaKey, timeStamp } = press;
    // After a letter at 1000 ms, a space at 1400 is part of the name and itself renews the time; a
    // space at 2000 opens the list.
    const isSpace = key === ' ' && timeStamp - lastLetter.current > TYPING_MS;
    const isArrow = altKey && (key === 'ArrowDown' || key === 'ArrowUp');
    if (key.length === 1 && !isSpace) lastLetter.current = timeStamp;
    // Escape counts only while the list is open, and other keys are left to the browser, which
    // picks an option by the typed letters.
    if (ctrlKey || metaKey || !(isSpace || isArrow || key === 'Enter' || key === 'F4' || (key === 'Escape' && isOpen)))
      return;
    toggle();
    consume(press.nativeEvent);
    press.stopPropagation();
  }

  return (
    <>
      <select
        {...attributes}
        ref={field}
        multiple={multiSelect}
        size={combo ? undefined : Math.max(options.length, 2)}
        onChange={({ currentTarget }) => {
          // A single choice with nothing selected is answered with an empty text, a multiple one
          // with an empty array.
          const values = Array.from(currentTarget.selectedOptions, option => option.value);
          choose(multiSelect ? values : (values[0] ?? ''));
        }}
        onFocus={() => setReady(true)}
        onBlur={() => setOpen(false)}
        {...(combo && {
          onKeyDown: takeKey,
          // Preventing the default keeps the browser's own list shut, but also stops the press
          // from giving focus. So focus is set by hand, which in turn makes a long list complete.
          onMouseDown: press => {
            if (press.button !== 0) return;
            press.preventDefault();
            press.currentTarget.focus();
            toggle();
          },
        })}
      >
        {others.map(text => (
          <option key={text} value={text} hidden={!combo}>
            {text}
          </option>
        ))}
        {options.map(
          ({ value, label }, index) =>
            (isReady || chosen.includes(value)) && (
              // biome-ignore lint/suspicious/noArrayIndexKey: they never change, and a value may stand twice
              <option key={index} value={value}>
                {label}
              </option>
            ),
        )}
      </select>
      {isOpen && (
        <ProposalList
          id={list}
          field={field}
          entries={entries.map(({ label }) => label)}
          present={entries.findIndex(({ value }) => value === chosen[0])}
          onChoose={at => {
            choose(entries[at]?.value ?? '');
            setOpen(false);
          }}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
