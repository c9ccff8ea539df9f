import { type ChangeEvent, type FocusEvent, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { finishAnswer, typeAnswer } from '../../../state/formFilling';
import { useAppWindow } from '../../../window/hooks';
import type { ControlAttributes, ControlProps } from './Control';
import { typedText } from './takeAnswer';

/** A field in which a text is written. The document gets it once the field is left. */
export function TextInput({ control, attributes }: { control: ControlProps; attributes: ControlAttributes }) {
  const { frame, widget, at, value, typed } = control;
  const app = useAppWindow();
  const [isFocused, setFocused] = useState(false);
  const field = useRef<HTMLInputElement | HTMLTextAreaElement>(null);
  const isPressed = useRef(false);

  // Another text may be typed than was shown, so the browser's own selection is gone.
  useLayoutEffect(() => {
    if (isFocused && !isPressed.current) field.current?.select();
  }, [isFocused]);

  const stored = typedText(widget, value);
  const text = {
    ...attributes,
    value: typed ?? stored,
    onPointerDown: () => {
      isPressed.current = true;
    },
    onFocus: () => setFocused(true),
    onBlur(event: FocusEvent) {
      // Who only looks at another window goes on typing.
      if (document.activeElement === event.currentTarget) return;
      isPressed.current = false;
      setFocused(false);
      finishAnswer(app);
    },
    onChange({ currentTarget }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) {
      const { value } = currentTarget;
      typeAnswer(app, { pageId: frame.page.id, at, widget }, value === stored ? null : value);
    },
    ...(widget.maxLen && !widget.inputFormat && { maxLength: widget.maxLen }),
  };
  if (widget.multiline) return <textarea {...text} ref={field as RefObject<HTMLTextAreaElement>} />;
  return (
    <input
      {...text}
      ref={field as RefObject<HTMLInputElement>}
      type={widget.password ? 'password' : 'text'}
      autoComplete={widget.password ? 'new-password' : 'off'}
    />
  );
}
