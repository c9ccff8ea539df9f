import { useState } from 'react';
import type { ControlParts } from './Control';
import { textStyle } from './controlStyle';
import { textsOf } from './takeAnswer';

/** A form may have a hundred lists of all countries, which would hold up its page. */
const MANY = 50;

export function ChoiceList({ frame, widget, value, isFocused, isPictured, onAnswer, attributes }: ControlParts) {
  const { name, options, multiSelect, combo } = widget;
  const chosen = typeof value === 'object' ? [...value] : [String(value || '')];
  const isListed = (text: string) => options.some(option => option.value === text);
  const [isPointed, setPointed] = useState(false);
  const isReady = isFocused || isPointed || options.length <= MANY;
  const others = multiSelect ? [] : [...new Set(['', ...chosen])].filter(text => !isListed(text));
  const look =
    (isFocused || !isPictured) && textStyle(frame, widget, attributes.style, textsOf(widget, value).shown.text);
  return (
    <select
      {...attributes}
      style={{ ...attributes.style, ...look }}
      onPointerEnter={() => setPointed(true)}
      onPointerLeave={() => setPointed(false)}
      multiple={multiSelect}
      size={combo ? undefined : Math.max(options.length, 2)}
      value={multiSelect ? chosen : chosen[0]}
      onChange={({ currentTarget }) => {
        const values = Array.from(currentTarget.selectedOptions, option => option.value);
        onAnswer(name, multiSelect ? values : (values[0] ?? ''));
      }}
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
  );
}
