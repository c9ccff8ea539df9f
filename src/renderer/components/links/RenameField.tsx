/*
 * A text field for renaming in place, which takes the focus, selects the old title and reports the
 * outcome once through onDone.
 */
import { useRef } from 'react';

interface RenameFieldProps {
  label: string;
  title: string;
  onDone(typed: string | undefined, byKey: boolean): void;
}

/** Enter and leaving it confirm; Escape gives no text. */
export function RenameField({ label, title, onDone }: RenameFieldProps) {
  const isDone = useRef(false);
  function end(typed: string | undefined, byKey: boolean) {
    // Whatever onDone does may take the field away and cause a blur, which must not confirm a
    // second time, least of all after Escape.
    if (isDone.current) return;
    isDone.current = true;
    onDone(typed, byKey);
  }
  return (
    <input
      // biome-ignore lint/a11y/noAutofocus: the user has asked to type here
      autoFocus
      aria-label={label}
      defaultValue={title}
      onFocus={event => event.target.select()}
      onBlur={event => end(event.target.value, false)}
      onKeyDown={press => {
        // While an input method is composing, Enter and Escape belong to it.
        if ((press.key !== 'Enter' && press.key !== 'Escape') || press.nativeEvent.isComposing) return;
        press.preventDefault();
        end(press.key === 'Enter' ? press.currentTarget.value : undefined, true);
      }}
    />
  );
}
