import { type ChangeEvent, type FocusEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { t } from '../../../i18n';
import { finishAnswer, typeAnswer } from '../../../state/forms/formFilling';
import { setNotice } from '../../../state/frame/status';
import { useAppWindow } from '../../../window/hooks';
import { PROPOSING } from '../../kit/focus';
import { Proposals } from '../../kit/Proposals';
import type { ControlParts } from './Control';
import { fitLines, textStyle } from './controlStyle';
import { proposalsFor } from './proposalsFor';
import { textsOf } from './takeAnswer';

type Field = HTMLInputElement | HTMLTextAreaElement;

const isOverfull = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }: Field) =>
  scrollWidth > clientWidth + 1 || scrollHeight > clientHeight + 1;

/** A field in which a text is written. The document gets it once the field is left. */
export function TextInput({ frame, widget, at, value, typed, isFocused, isPictured, attributes }: ControlParts) {
  const app = useAppWindow();
  const field = useRef<Field>(null);
  const isPressed = useRef(false);
  const { multiline, comb, maxLen, inputFormat, password, options, style } = widget;
  const texts = textsOf(widget, value);
  const text = typed ?? (isFocused ? texts.typed : texts.shown.text);
  const isSeen = isFocused || typed !== undefined || !isPictured;

  // The text may be another than was shown, so the browser's own selection is gone.
  useLayoutEffect(() => {
    if (isFocused && !isPressed.current) field.current?.select();
    if (!isFocused) isPressed.current = false;
  }, [isFocused]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text needs another size
  useLayoutEffect(() => {
    if (isSeen && !style.size && field.current instanceof HTMLTextAreaElement) fitLines(field.current, frame.scale);
  }, [isSeen, style, frame.scale, text]);

  const write = (text: string) =>
    typeAnswer(app, { pageId: frame.page.id, at, widget }, text === texts.typed ? null : text);
  const common = {
    ...attributes,
    style: {
      ...attributes.style,
      ...(isSeen && textStyle(frame, widget, attributes.style, text)),
      ...(!isFocused && typed === undefined && texts.shown.red && { '--ink': '#ff0000' }),
    },
    value: text,
    spellCheck: isFocused && !inputFormat && !comb,
    // What is kept of a formatted answer may be shorter than what is typed.
    maxLength: isFocused && maxLen && !inputFormat ? maxLen : undefined,
    onPointerDown: () => {
      isPressed.current = true;
    },
    onBlur(event: FocusEvent<Field>) {
      attributes.onBlur(event);
      const { currentTarget } = event;
      if (document.activeElement === currentTarget) return;
      const isCut = typed !== undefined && !inputFormat && isOverfull(currentTarget);
      finishAnswer(app);
      if (isCut) setNotice(app, t('Réponse trop longue pour son champ : la fin ne sera ni visible ni imprimée.'));
    },
    onChange({ currentTarget }: ChangeEvent<Field>) {
      // Cells of a spreadsheet come with tabs between them.
      write(multiline ? currentTarget.value : currentTarget.value.replaceAll('\t', ' '));
    },
  };
  if (multiline) return <textarea {...common} ref={field as RefObject<HTMLTextAreaElement>} />;
  return (
    <>
      <input
        {...common}
        {...(options.length > 0 && PROPOSING)}
        ref={field as RefObject<HTMLInputElement>}
        type={password ? 'password' : 'text'}
        autoComplete={password ? 'new-password' : isFocused ? 'off' : undefined}
        // With the last cell filled, its caret would push the others away.
        onScroll={comb ? event => event.currentTarget.scrollTo(0, 0) : undefined}
      />
      {isFocused && (
        <Proposals
          field={field as RefObject<HTMLInputElement>}
          text={text}
          write={write}
          entries={(typed, all) => proposalsFor(widget, all ? '' : typed)}
          byClick={options.length > 0}
        />
      )}
    </>
  );
}
