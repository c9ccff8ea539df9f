import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { consume } from '../../kit/focus';
import { ProposalList } from '../../kit/ProposalList';
import type { ControlParts } from './Control';
import { textStyle } from './controlStyle';
import { textsOf } from './takeAnswer';

/** A form may have a hundred lists of all countries, which would hold up its page. */
const MANY = 50;
/** Until then a space belongs to the name that is being typed: "New York". */
const TYPING_MS = 900;

/** The browser lets keys choose in it. Its own list would take what lies under a pointer that only rests there. */
export function ChoiceList({ frame, widget, value, isFocused, isPictured, onAnswer, attributes }: ControlParts) {
  const { name, options, multiSelect, combo } = widget;
  const chosen = typeof value === 'object' ? [...value] : [String(value || '')];
  const isListed = (text: string) => options.some(option => option.value === text);
  const isReady = isFocused || options.length <= MANY;
  const others = multiSelect ? [] : [...new Set(['', ...chosen])].filter(text => !isListed(text));
  const look =
    (isFocused || !isPictured) && textStyle(frame, widget, attributes.style, textsOf(widget, value).shown.text);

  const field = useRef<HTMLSelectElement>(null);
  const list = useId();
  const [isOpen, setOpen] = useState(false);
  const lastLetter = useRef(0);
  const entries = [...others.map(text => ({ value: text, label: text })), ...options];

  function takeKey(press: KeyboardEvent) {
    const { key, altKey, ctrlKey, metaKey, timeStamp } = press;
    const isSpace = key === ' ' && timeStamp - lastLetter.current > TYPING_MS;
    const isArrow = altKey && (key === 'ArrowDown' || key === 'ArrowUp');
    if (key.length === 1 && !isSpace) lastLetter.current = timeStamp;
    if (ctrlKey || metaKey || !(isSpace || isArrow || key === 'Enter' || key === 'F4' || (key === 'Escape' && isOpen)))
      return;
    setOpen(!isOpen);
    consume(press.nativeEvent);
    press.stopPropagation();
  }

  return (
    <>
      <select
        {...attributes}
        ref={field}
        style={{ ...attributes.style, ...look }}
        multiple={multiSelect}
        size={combo ? undefined : Math.max(options.length, 2)}
        value={multiSelect ? chosen : chosen[0]}
        onChange={({ currentTarget }) => {
          const values = Array.from(currentTarget.selectedOptions, option => option.value);
          onAnswer(name, multiSelect ? values : (values[0] ?? ''));
        }}
        onBlur={event => {
          attributes.onBlur(event);
          setOpen(false);
        }}
        {...(combo && {
          onKeyDown: takeKey,
          onMouseDown: press => {
            if (press.button !== 0) return;
            press.preventDefault();
            press.currentTarget.focus();
            setOpen(!isOpen);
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
      {isOpen && isFocused && (
        <ProposalList
          id={list}
          field={field}
          entries={entries.map(({ label }) => label)}
          present={entries.findIndex(({ value }) => value === chosen[0])}
          onChoose={at => {
            onAnswer(name, entries[at]?.value ?? '');
            setOpen(false);
          }}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
