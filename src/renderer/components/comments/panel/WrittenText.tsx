import { type ComponentProps, type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react';
import { setTyped, typedTexts } from '../../../state/typing/typedTexts';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { afterPress } from './afterPress';

interface WrittenTextProps extends Omit<ComponentProps<'textarea'>, 'value' | 'onChange'> {
  /** Of the comment or answer. */
  id: string;
  text: string;
  onChange(text: string): void;
}

/** A text of the document, which gets what was typed when the field is left or goes. Escape gives that up. */
export function WrittenText({ id, text, onChange, ...rest }: WrittenTextProps) {
  const app = useAppWindow();
  const field = useRef<HTMLTextAreaElement>(null);
  const typed = useSlice(typedTexts, ({ changes }) => changes.get(id));
  const goesOn = useSlice(typedTexts, texts => texts.goesOn === id);

  function end() {
    const last = app.get(typedTexts).changes.get(id);
    if (last === undefined) return;
    if (last !== text) onChange(last);
    setTyped(app, 'changes', id);
  }
  const endWithField = useEffectEvent(end);
  useEffect(() => () => endWithField(), []);
  useEffect(() => {
    if (!goesOn) return;
    app.set(typedTexts, { goesOn: undefined });
    field.current?.focus({ preventScroll: true });
    field.current?.setSelectionRange(text.length, text.length);
  }, [app, goesOn, text]);

  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const { key, ctrlKey, nativeEvent } = press;
    if (nativeEvent.isComposing || !(key === 'Escape' || (key === 'Enter' && ctrlKey))) return;
    press.preventDefault();
    if (key === 'Escape') setTyped(app, 'changes', id);
    press.currentTarget.closest('article')?.focus();
  }

  return (
    <textarea
      spellCheck
      ref={field}
      dir="auto"
      rows={1}
      {...rest}
      value={typed ?? text}
      onChange={({ target: { value } }) => setTyped(app, 'changes', id, value)}
      onBlur={() => afterPress(end)}
      onKeyDown={takeKey}
    />
  );
}
