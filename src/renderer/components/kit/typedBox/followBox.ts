// What the user does in an editable text. The browser moves caret and selection and composes letters; all else changes
// the text itself, from which the box is filled anew.

import { redo, undo } from '../../../../core/document/history';
import { commonEnds } from '../../../../core/textStyle/textSpans';
import type { Span } from '../../../state/typing/typedHistory';
import { positionOf, selectionIn, shownText, showSelection } from './boxPlaces';
import { moveToLineAbove } from './moveToLineAbove';

/** The text of a box, as its feature keeps it. */
export interface BoxText {
  /** Nothing once the typing has ended. */
  present(): { text: string; selected: Span } | undefined;
  select(selected: Span): void;
  type(span: Span, text: string): void;
  /** What goes when a selection is deleted or cut, where that is more. */
  deleted?(selected: Span): Span;
  paste(span: Span, data: DataTransfer): void;
  copy(span: Span, data: DataTransfer): void;
  toggle(format: BoxFormat): void;
  step(step: typeof undo | typeof redo): void;
  /** Answers whether the key was one of its own. */
  takeKey(press: KeyboardEvent): boolean;
}

export type BoxFormat = 'bold' | 'italic' | 'underline' | 'strike' | 'sup' | 'sub';

const FORMATS: Readonly<Record<string, BoxFormat>> = {
  formatBold: 'bold',
  formatItalic: 'italic',
  formatUnderline: 'underline',
  formatStrikeThrough: 'strike',
  formatSuperscript: 'sup',
  formatSubscript: 'sub',
};

/** With Ctrl. The browser does it only where it could format the text itself. */
const FORMAT_KEYS: Readonly<Record<string, BoxFormat>> = { b: 'bold', i: 'italic', u: 'underline' };

const letters = new Intl.Segmenter();

/** `onComposing` is told when letters are being composed: nothing may touch the box meanwhile. */
export function followBox(box: HTMLElement, written: BoxText, onComposing: (composing: boolean) => void) {
  const listening = new AbortController();
  const { signal } = listening;
  let isComposing = false;
  let dragged: Span | undefined;

  const text = () => written.present()?.text ?? '';
  const selected = (): Span => written.present()?.selected ?? [0, 0];
  const deleted = (span: Span) => written.deleted?.(span) ?? span;

  function erase([start, end]: Span, forward: boolean) {
    const [next] = letters.segment(text().slice(end));
    const before = [...letters.segment(text().slice(0, start))].at(-1);
    if (start < end) written.type(deleted([start, end]), '');
    else if (forward && next) written.type([end, end + next.segment.length], '');
    else if (!forward && before) written.type([before.index, start], '');
  }

  function takeInput(input: InputEvent) {
    if (isComposing) return;
    input.preventDefault();
    const { inputType, data, dataTransfer } = input;
    const [range] = input.getTargetRanges();
    const span: Span = range
      ? [positionOf(box, range.startContainer, range.startOffset), positionOf(box, range.endContainer, range.endOffset)]
      : selected();
    const format = FORMATS[inputType];
    if (format) written.toggle(format);
    else if (inputType.startsWith('delete')) erase(span, inputType.endsWith('Forward'));
    else if (/^insert(Paragraph|LineBreak)$/.test(inputType)) written.type(span, '\n');
    else if (inputType.startsWith('insert') && data === null && dataTransfer) written.paste(span, dataTransfer);
    else if (inputType.startsWith('insert')) written.type(span, data ?? '');
  }

  /** Composed letters are in the box already. */
  function readComposed() {
    if (!isComposing) return;
    const [before, after] = [shownText(text()), box.textContent];
    const [start, tail] = commonEnds(before, shownText(after));
    if (before !== after) written.type([start, before.length - tail], after.slice(start, after.length - tail));
  }

  function compose(composing: boolean) {
    isComposing = composing;
    onComposing(composing);
  }

  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, shiftKey } = press;
    if (press.isComposing) return;
    const letter = ctrlKey && !altKey ? key.toLowerCase() : '';
    const isUndo = letter === 'z' && !shiftKey;
    const isRedo = letter === 'y' || (letter === 'z' && shiftKey);
    if (key === 'ArrowUp' && !ctrlKey && !altKey && moveToLineAbove(box, shiftKey)) return press.preventDefault();
    if (written.takeKey(press)) return;
    const format = shiftKey ? undefined : FORMAT_KEYS[letter];
    if (isUndo || isRedo) written.step(isUndo ? undo : redo);
    else if (format) written.toggle(format);
    else return;
    press.preventDefault();
  }

  function copy(data: DataTransfer | null, [start, end] = selected()) {
    if (data && start < end) written.copy([start, end], data);
  }
  function takeClip(event: ClipboardEvent) {
    event.preventDefault();
    const [start, end] = event.type === 'cut' ? deleted(selected()) : selected();
    if (event.type !== 'paste') copy(event.clipboardData, [start, end]);
    // What may not be copied stays.
    if (event.type === 'cut' && event.clipboardData?.types.length) written.type([start, end], '');
    if (event.type === 'paste' && event.clipboardData) written.paste([start, end], event.clipboardData);
  }

  function drop(event: DragEvent) {
    event.preventDefault();
    const place = document.caretPositionFromPoint(event.clientX, event.clientY);
    if (!place || !box.contains(place.offsetNode) || !event.dataTransfer) return;
    let at = positionOf(box, place.offsetNode, place.offset);
    const from = dragged;
    // The end of the drag is told to letters that are no longer there.
    dragged = undefined;
    if (from && !event.ctrlKey) {
      const [start, end] = from;
      if (start <= at && at <= end) return;
      written.type(from, '');
      if (at > end) at -= end - start;
    }
    written.paste([at, at], event.dataTransfer);
  }

  function followSelection() {
    if (isComposing) return;
    const inBox = selectionIn(box);
    if (document.activeElement !== box) showSelection(box, selected());
    else if (inBox) written.select(inBox);
  }
  document.addEventListener('selectionchange', followSelection, { signal });

  const on = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ) =>
    box.addEventListener(
      type,
      event => {
        // The word that it has changed may come after the next key.
        followSelection();
        listener(event);
      },
      { signal },
    );
  on('beforeinput', takeInput);
  on('input', readComposed);
  on('compositionstart', () => compose(true));
  on('compositionend', () => compose(false));
  on('keydown', takeKey);
  on('copy', takeClip);
  on('cut', takeClip);
  on('paste', takeClip);
  on('dragstart', event => {
    dragged = written.present()?.selected;
    copy(event.dataTransfer);
    if (!event.dataTransfer?.types.length) event.preventDefault();
  });
  on('dragend', () => {
    dragged = undefined;
  });
  on('drop', drop);
  return () => listening.abort();
}
