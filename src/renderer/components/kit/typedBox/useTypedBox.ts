import './typedBox.css';
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { Span } from '../../../state/typing/typedHistory';
import { revealCaret, showSelection, WAITING } from './boxPlaces';
import { type BoxText, followBox } from './followBox';
import { takeFocus } from './takeFocus';

interface TypedBox {
  text(): BoxText;
  /** Another one for each text and look. */
  fill(box: HTMLElement): void;
  selected: Span;
  /** Another one for each text. */
  state: object;
}

/** For the element in which a text is typed: it has the focus, and shows the text as it is becoming. */
export function useTypedBox({ text, fill, selected, state }: TypedBox) {
  const box = useRef<HTMLDivElement>(null);
  const [isComposing, setComposing] = useState(false);
  const textOf = useEffectEvent(text);

  useLayoutEffect(() => {
    if (!box.current) return;
    const stop = followBox(box.current, textOf(), setComposing);
    takeFocus(box.current);
    return () => {
      stop();
      CSS.highlights.delete(WAITING);
    };
  }, []);

  useLayoutEffect(() => {
    if (box.current && !isComposing) fill(box.current);
  }, [fill, isComposing]);

  const last = useRef(state);
  useLayoutEffect(() => {
    if (!box.current || isComposing) return;
    showSelection(box.current, selected);
    if (state !== last.current) revealCaret(box.current);
    last.current = state;
  });
  return box;
}
