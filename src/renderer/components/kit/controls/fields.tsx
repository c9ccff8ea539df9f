import './fields.css';
import { type ComponentProps, Fragment, type MouseEvent, type ReactNode, useId } from 'react';
import { classes } from '../classes';

interface FieldProps {
  label: string;
  hint?: string;
  /** Takes the place of the hint. */
  error?: string | null;
  /** One control. */
  children: ReactNode;
}

/** A control under its label. */
export function Field({ label, hint, error, children }: FieldProps) {
  return (
    <div className="field">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children */}
      <label>
        <span>{label}</span>
        {children}
      </label>
      <Trouble>{error}</Trouble>
      {!error && hint && <p className="hint">{hint}</p>}
    </div>
  );
}

/** Why something can't be done. Without a text it is not there. */
export const Trouble = ({ children }: { children?: ReactNode }) =>
  children ? (
    <p className="trouble" role="alert">
      {children}
    </p>
  ) : null;

/** Controls and words side by side; they go on in a second line where a language needs more room. */
export const Row = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div className={classes('control-row', className)} {...rest} />
);

/** Several controls under one label. */
export const FieldGroup = ({ label, title, children }: { label: string; title?: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/useSemanticElements: a frame is not wanted
  <div role="group" aria-label={label} title={title} className="field">
    <span>{label}</span>
    <Row>{children}</Row>
  </div>
);

interface CheckboxProps extends Omit<ComponentProps<'input'>, 'type' | 'checked' | 'onChange'> {
  label: ReactNode;
  /** "mixed" where it stands for several things of which some are on. */
  checked: boolean | 'mixed';
  onChange(checked: boolean): void;
}

export function Checkbox({ label, checked, onChange, title, ...rest }: CheckboxProps) {
  const showMixed = (input: HTMLInputElement | null) => {
    if (input) input.indeterminate = checked === 'mixed';
  };
  return (
    <label className="choice" title={title}>
      <input
        type="checkbox"
        ref={showMixed}
        checked={checked === true}
        onChange={event => onChange(event.target.checked)}
        {...rest}
      />
      <span>{label}</span>
    </label>
  );
}

export interface Option<Value> {
  value: Value;
  /** For a `Select`, a text. */
  label: ReactNode;
  disabled?: boolean;
  /** In a `Select`, the heading of this option and of its neighbours with the same one. */
  group?: string | undefined;
}

/** From the label of each value. */
export const optionsOf = <Value extends string, Label extends ReactNode = string>(labels: Record<Value, Label>) =>
  Object.entries<Label>(labels).map(([value, label]) => ({ value: value as Value, label }));

interface ChoiceProps<Value> {
  value: Value;
  options: readonly Option<Value>[];
  onChange(value: NoInfer<Value>): void;
}

export interface RadioOption<Value> extends Option<Value> {
  title?: string;
  /** Controls in the same line. A click or a change there may choose it, the focus may not: the Tab key passes them all. */
  beside?: ReactNode;
  /** Under it, while it is chosen. */
  details?: ReactNode;
}

/** Who clicks on a choice with a field beside it wants to write there; with the keyboard, Tab leads to it. */
function enterField({ currentTarget: radio }: MouseEvent) {
  if (radio.matches(':focus-visible')) return;
  radio.closest('.control-row')?.querySelector<HTMLElement>('input:not([type=radio], [type=checkbox])')?.focus();
}

type RadioGroupProps<Value> = Omit<ChoiceProps<Value>, 'options'> & {
  /** Names the group for screen readers. */
  label: string;
  options: readonly RadioOption<Value>[];
};

export function RadioGroup<Value>({ label, value, options, onChange }: RadioGroupProps<Value>) {
  const name = useId();
  return (
    <div className="choices" role="radiogroup" aria-label={label}>
      {options.map(option => {
        const checked = option.value === value;
        const choice = (
          <label key={String(option.value)} className="choice" title={option.title}>
            <input
              type="radio"
              name={name}
              checked={checked}
              disabled={option.disabled}
              onClick={enterField}
              onChange={() => onChange(option.value)}
            />
            <span>{option.label}</span>
          </label>
        );
        if (!option.beside && !option.details) return choice;
        return (
          <Fragment key={String(option.value)}>
            <Row>
              {choice}
              {option.beside}
            </Row>
            {checked && option.details && <div className="choice-details">{option.details}</div>}
          </Fragment>
        );
      })}
    </div>
  );
}

type SelectProps<Value> = ChoiceProps<Value> &
  Omit<ComponentProps<'select'>, 'value' | 'onChange'> & {
    /** Stands before the field, in one line. */
    label?: string;
  };

/** The values keep their type. One that is none of the options shows as an empty line, never as another. */
export function Select<Value>({ label, value, options, onChange, ...rest }: SelectProps<Value>) {
  const chosen = options.findIndex(option => option.value === value);
  const choose = (option: Option<Value> | undefined) => option && onChange(option.value);
  const draw = (option: Option<Value>) => (
    <option key={String(option.value)} value={options.indexOf(option)} disabled={option.disabled}>
      {option.label}
    </option>
  );
  const select = (
    <select value={chosen} onChange={event => choose(options[Number(event.target.value)])} {...rest}>
      {chosen < 0 && <option value={chosen} hidden />}
      {options.map((option, index) => {
        const { group } = option;
        if (!group) return draw(option);
        if (group === options[index - 1]?.group) return null;
        return (
          <optgroup key={group} label={group}>
            {options.filter(other => other.group === group).map(draw)}
          </optgroup>
        );
      })}
    </select>
  );
  if (!label) return select;
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: it holds the list
    <label className="labelled">
      {label}
      {select}
    </label>
  );
}
