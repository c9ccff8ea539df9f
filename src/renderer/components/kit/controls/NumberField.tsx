import './NumberField.css';
import { type ComponentProps, type KeyboardEvent, type MouseEvent, useEffect, useEffectEvent, useState } from 'react';
import { clamp } from '../../../../shared/clamp';
import { locale } from '../../../i18n';
import { Icon } from '../../../icons/Icon';

export interface NumberFieldProps
  extends Omit<ComponentProps<'input'>, 'type' | 'value' | 'onChange' | 'min' | 'max' | 'step'> {
  value: number;
  /** At each key, with a number within the bounds. An empty field counts as 0. */
  onChange(value: number): void;
  min?: number;
  max?: number;
  step?: number;
  /** How many are shown. */
  decimals?: number;
  /** How many are kept of what is typed, where that is more. */
  precision?: number;
}

const DECIMAL_SIGN = (1.5).toLocaleString(locale).charAt(1);

/**
 * While it has the focus it shows what was typed, not what was made of it: else a field that begins at 5 would turn
 * the "1" of "12" into "5". Comma and point are both taken, whatever the language of the system.
 */
export function NumberField(props: NumberFieldProps) {
  const { value, onChange, min, max, step = 1, decimals = 0, precision = decimals, style, ...rest } = props;
  const [draft, setDraft] = useState<string | null>(null);
  const round = (number: number) => Number(number.toFixed(decimals));
  const give = (number: number) =>
    onChange(clamp(Number(number.toFixed(precision)), min ?? -Infinity, max ?? Infinity));

  function type(text: string) {
    setDraft(text);
    const number = text.trim() ? readNumber(text) : 0;
    if (Number.isFinite(number)) give(number);
  }

  /** To the next multiple of the step. */
  function spin(direction: 1 | -1) {
    if (rest.readOnly) return;
    const steps = Number((round(value) / step).toFixed(6));
    setDraft(null);
    give(((direction > 0 ? Math.floor(steps) : Math.ceil(steps)) + direction) * step);
  }

  function takeKey(press: KeyboardEvent<HTMLInputElement>) {
    rest.onKeyDown?.(press);
    if (press.key === 'Enter') setDraft(null);
    if (press.key !== 'ArrowUp' && press.key !== 'ArrowDown') return;
    press.preventDefault();
    spin(press.key === 'ArrowUp' ? 1 : -1);
  }

  const repeating = useRepeatingPress(spin);
  // For the pointer alone: the keyboard has its own arrows.
  const arrow = (direction: 1 | -1) => (
    <span aria-hidden="true" {...repeating(direction)}>
      <Icon name={direction > 0 ? 'chevronUp' : 'chevronDown'} />
    </span>
  );

  return (
    <span className="number-field" style={style}>
      <input
        role="spinbutton"
        inputMode="decimal"
        autoComplete="off"
        aria-valuenow={round(value)}
        aria-valuemin={min}
        aria-valuemax={max}
        {...rest}
        value={draft ?? String(round(value)).replace('.', DECIMAL_SIGN)}
        onChange={event => type(event.target.value)}
        onKeyDown={takeKey}
        onBlur={event => {
          setDraft(null);
          rest.onBlur?.(event);
        }}
      />
      {arrow(1)}
      {arrow(-1)}
    </span>
  );
}

/** Gives the handlers of something that acts when it is pressed, and again while it is held. The focus stays. */
function useRepeatingPress<Value>(act: (value: Value) => void) {
  const [held, setHeld] = useState<Value | null>(null);
  const again = useEffectEvent(act);

  useEffect(() => {
    if (held === null) return;
    let timer = setTimeout(function repeat() {
      again(held);
      timer = setTimeout(repeat, 60);
    }, 400);
    return () => clearTimeout(timer);
  }, [held]);

  return (value: Value) => ({
    onMouseDown(press: MouseEvent) {
      press.preventDefault();
      if (press.button !== 0) return;
      act(value);
      setHeld(value);
    },
    onMouseUp: () => setHeld(null),
    onMouseLeave: () => setHeld(null),
  });
}

/** NaN for anything but digits with a sign and a decimal sign; spaces may group the thousands. */
function readNumber(text: string) {
  const plain = text.replace(/\s/g, '').replace(',', '.');
  return /^[+-]?(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : Number.NaN;
}
