import './typedBox.css';
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { Span } from '../../../state/typing/typedHistory';
import { revealCaret, selectionIn, showSelection, WAITING } from './boxPlaces';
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

  /** What the browser has told last. It may have gone on since: what is drawn late never brings that back. */
  const told = useRef('');
  useLayoutEffect(() => {
    if (!box.current) return;
    const written = textOf();
    const select = (selected: Span) => {
      told.current = String(selected);
      written.select(selected);
    };
    const stop = followBox(box.current, { ...written, select }, setComposing);
    takeFocus(box.current);
    return () => {
      stop();
      CSS.highlights.delete(WAITING);
    };
  }, []);

  const last = useRef<{ state: object; selected: Span }>(undefined);
  /** The browser tells only later where a key has put the caret: nothing that is drawn in between takes it back. */
  const moved = useRef<Span>(undefined);
  useLayoutEffect(() => {
    if (!box.current || isComposing) return;
    const isSame =
      state === last.current?.state && [String(last.current.selected), told.current].includes(String(selected));
    moved.current = isSame && document.activeElement === box.current ? selectionIn(box.current) : undefined;
  });
  useLayoutEffect(() => {
    if (box.current && !isComposing) fill(box.current);
  }, [fill, isComposing]);

  useLayoutEffect(() => {
    if (!box.current || isComposing) return;
    showSelection(box.current, moved.current ?? selected);
    if (last.current && state !== last.current.state) revealCaret(box.current);
    last.current = { state, selected };
  });
  return box;
}
