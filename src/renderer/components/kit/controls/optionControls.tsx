import { useState } from 'react';

/** A setting as its group shows it: read when the group appears, stored at each change. */
export function useStored<Value>(load: () => Value, save: (value: Value) => void) {
  const [value, setValue] = useState(load);
  function change(next: Value) {
    save(next);
    setValue(next);
  }
  return [value, change] as const;
}

/** A stored record, of which another tab may have changed other fields meanwhile. */
export function useStoredFields<Fields>(load: () => Fields, save: (fields: Fields) => void) {
  const [fields, setFields] = useState(load);
  function change(changed: Partial<Fields>) {
    save({ ...load(), ...changed });
    setFields({ ...fields, ...changed });
  }
  return [fields, change] as const;
}

/** A label, and what explains it. */
export const hinted = (text: string, hint: string) => (
  <>
    {text} <span className="hint">{hint}</span>
  </>
);
