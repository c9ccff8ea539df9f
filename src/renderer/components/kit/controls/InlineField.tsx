import { useRef } from 'react';
import { selectOnEntry } from '../keys/focus';

interface InlineFieldProps {
  /** For screen readers. */
  label: string;
  text: string;
  placeholder?: string;
  spellCheck?: boolean;
  /** Enter and leaving it confirm; Escape gives no text. */
  onDone(typed: string | undefined, byKey: boolean): void;
}

/** Takes the place of a name in a list while it is typed anew. */
export function InlineField({ label, text, placeholder, spellCheck, onDone }: InlineFieldProps) {
  const isDone = useRef(false);
  function end(typed: string | undefined, byKey: boolean) {
    if (isDone.current) return;
    isDone.current = true;
    onDone(typed, byKey);
  }
  return (
    <input
      // biome-ignore lint/a11y/noAutofocus: the user has asked to type here
      autoFocus
      aria-label={label}
      placeholder={placeholder}
      spellCheck={spellCheck}
      defaultValue={text}
      onFocus={selectOnEntry}
      onBlur={event => end(event.target.value, false)}
      onKeyDown={press => {
        if ((press.key !== 'Enter' && press.key !== 'Escape') || press.nativeEvent.isComposing) return;
        press.preventDefault();
        end(press.key === 'Enter' ? press.currentTarget.value : undefined, true);
      }}
    />
  );
}
