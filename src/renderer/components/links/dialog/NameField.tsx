import { useRef, useState } from 'react';
import { t } from '../../../i18n';
import { Select } from '../../kit/controls/fields';
import { Proposals } from '../../kit/controls/Proposals';
import { PROPOSING } from '../../kit/keys/focus';

/** A manual has tens of thousands of destinations, and a list of them all takes seconds to draw. */
const MAX_LISTED = 300;
const MAX_PROPOSED = 50;

interface NameFieldProps {
  label: string;
  value: string;
  /** The names that the document has. */
  names: readonly string[];
  onChange(name: string): void;
  disabled?: boolean | undefined;
}

/** A name that the document lacks stays chosen, and says so. */
export function NameField({ label, value, names, onChange, disabled }: NameFieldProps) {
  if (names.length > MAX_LISTED) return <TypedName {...{ label, value, names, onChange, disabled }} />;
  const lacks = value !== '' && !names.includes(value);
  return (
    <Select
      aria-label={label}
      value={value}
      options={[
        ...names.map(name => ({ value: name, label: name })),
        ...(lacks ? [{ value, label: t('{name} (absente du document)', { name: value }) }] : []),
      ]}
      onChange={onChange}
      disabled={disabled}
    />
  );
}

/** Part of a name proposes those that hold it. Until it is one of them, nothing is chosen. */
function TypedName({ label, value, names, onChange, disabled }: NameFieldProps) {
  const [text, setText] = useState(value);
  const field = useRef<HTMLInputElement>(null);
  function find(typed: string) {
    const wanted = typed.toLowerCase();
    const found: string[] = [];
    for (const name of names) {
      if (found.length === MAX_PROPOSED) break;
      if (name.toLowerCase().includes(wanted)) found.push(name);
    }
    return found;
  }
  function write(text: string) {
    setText(text);
    onChange(names.includes(text) ? text : '');
  }
  return (
    <>
      <input
        aria-label={label}
        aria-invalid={value === ''}
        {...PROPOSING}
        ref={field}
        size={28}
        value={text}
        onChange={event => write(event.target.value)}
        disabled={disabled}
      />
      <Proposals field={field} text={text} write={write} entries={find} byClick />
    </>
  );
}
