/*
 * Holds typed text apart from the caller's value until the field loses focus, then hands it over
 * if it differs. An undefined draft means nothing is being typed, and the value shows through.
 */
import { type KeyboardEvent, useState } from 'react';

/** For a field whose text counts once it is left. Escape takes back what was typed, and the dialog stays. */
export function useDraft(value: string, onKeep: (typed: string) => void) {
  const [draft, setDraft] = useState<string>();
  return {
    value: draft ?? value,
    onChange: ({ target }: { target: { value: string } }) => setDraft(target.value),
    onBlur() {
      setDraft(undefined);
      // Only the comparison trims: with "Plan" as value, "Plan " is dropped, but "Plan B " is
      // handed over with its space.
      if (draft !== undefined && draft.trim() !== value) onKeep(draft);
    },
    onKeyDown(press: KeyboardEvent) {
      if (press.key !== 'Escape' || draft === undefined) return;
      press.preventDefault();
      setDraft(undefined);
    },
  };
}

interface NameInputProps {
  label: string;
  name: string;
  onFocus(): void;
  onRename(typed: string): void;
}

export function NameInput({ label, name, onFocus, onRename }: NameInputProps) {
  const draft = useDraft(name, onRename);
  return (
    <input
      className="favorite-name"
      aria-label={label}
      onFocus={onFocus}
      {...draft}
      onKeyDown={press => {
        draft.onKeyDown(press);
        if (press.key !== 'Enter' || press.nativeEvent.isComposing) return;
        press.preventDefault();
        // Leaving the field runs `onBlur`, which does the keeping.
        press.currentTarget.blur();
      }}
    />
  );
}
