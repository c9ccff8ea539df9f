import '../kit/pageLayers/EarlyPress.css';
import type { MouseEvent, SyntheticEvent } from 'react';
import { textEditing } from '../../state/typing/textEditing';
import { useAppWindow } from '../../window/hooks';

/** Covers a page until its paragraphs are there: a press opens the one that will lie there, which gets what is typed. */
export function EarlyParagraph({ pageId }: { pageId: string }) {
  const app = useAppWindow();
  const stop = (event: SyntheticEvent) => event.stopPropagation();
  function open(press: MouseEvent) {
    press.stopPropagation();
    if (press.button !== 0) return;
    // The focus stays where the typing waits.
    press.preventDefault();
    const { left, top, width } = press.currentTarget.getBoundingClientRect();
    app.set(textEditing, { pendingOpen: { pageId, x: press.clientX - left, y: press.clientY - top, width } });
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the paragraphs have the keyboard
    <div className="early-press" aria-busy onPointerDown={stop} onMouseDown={open} onClick={stop} />
  );
}
