// What the user does in the editable text of a text box. The browser moves caret and selection and composes letters; all
// else changes the comment, from which the box is filled anew.
import { textBetween } from '../../../../core/comments/text/typedText';
import { redo, undo } from '../../../../core/document/history';
import { type Span, typing } from '../../../state/typing';
import type { AppWindow } from '../../../window/appWindow';
import { positionOf, selectionIn, shownText, showSelection } from './boxText';
import { onPage, selectTyped, stepBack, toggleTyped, typeText } from './editTyped';
import { leaveByKey } from './leaveByKey';
import { copyText, pastedText } from './pastedText';

const FORMATS: Readonly<Record<string, Parameters<typeof toggleTyped>[1]>> = {
  formatBold: { bold: true },
  formatItalic: { italic: true },
  formatUnderline: { underline: true },
  formatStrikeThrough: { strike: true },
  formatSuperscript: { script: 'sup' },
  formatSubscript: { script: 'sub' },
};

const letters = new Intl.Segmenter();

/** `onComposing` is told when letters are being composed: nothing may touch the box meanwhile. */
export function followBox(app: AppWindow, box: HTMLElement, onComposing: (composing: boolean) => void) {
  const listening = new AbortController();
  const { signal } = listening;
  let isComposing = false;
  let dragged: Span | undefined;

  const present = () => onPage(app.get(typing).typed)?.history.present;
  const contents = () => present()?.comment.contents ?? '';

  function erase([start, end]: Span, forward: boolean) {
    const text = contents();
    const [next] = letters.segment(text.slice(end));
    const before = [...letters.segment(text.slice(0, start))].at(-1);
    if (start < end) typeText(app, [start, end], '');
    else if (forward && next) typeText(app, [end, end + next.segment.length], '');
    else if (!forward && before) typeText(app, [before.index, start], '');
  }

  function takeInput(input: InputEvent) {
    if (isComposing) return;
    input.preventDefault();
    const { inputType, data, dataTransfer } = input;
    const [range] = input.getTargetRanges();
    const span: Span = range
      ? [positionOf(box, range.startContainer, range.startOffset), positionOf(box, range.endContainer, range.endOffset)]
      : (present()?.selected ?? [0, 0]);
    const format = FORMATS[inputType];
    if (format) toggleTyped(app, format);
    else if (inputType.startsWith('delete')) erase(span, inputType.endsWith('Forward'));
    else if (/^insert(Paragraph|LineBreak)$/.test(inputType)) typeText(app, span, '\n');
    else if (inputType.startsWith('insert'))
      typeText(app, span, data ?? (dataTransfer ? pastedText(dataTransfer) : ''));
  }

  /** Composed letters are in the box already. */
  function readComposed() {
    if (!isComposing) return;
    const [before, after] = [shownText(contents()), box.textContent];
    const shorter = Math.min(before.length, after.length);
    let start = 0;
    while (start < shorter && before[start] === after[start]) start++;
    let tail = 0;
    while (tail < shorter - start && before.at(-1 - tail) === after.at(-1 - tail)) tail++;
    if (before !== after) typeText(app, [start, before.length - tail], after.slice(start, after.length - tail));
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
    if (leaveByKey(app, press)) return;
    if (isUndo || isRedo) stepBack(app, isUndo ? undo : redo);
    else return;
    press.preventDefault();
  }

  function copy(data: DataTransfer | null) {
    const { comment, selected = [0, 0] } = present() ?? {};
    if (comment && data && selected[0] < selected[1]) copyText(data, textBetween(comment, ...selected));
  }
  function takeClip(event: ClipboardEvent) {
    event.preventDefault();
    const selected = present()?.selected ?? [0, 0];
    if (event.type !== 'paste') copy(event.clipboardData);
    if (event.type === 'cut' && selected[0] < selected[1]) typeText(app, selected, '');
    if (event.type === 'paste' && event.clipboardData) typeText(app, selected, pastedText(event.clipboardData));
  }

  function drop(event: DragEvent) {
    event.preventDefault();
    const place = document.caretPositionFromPoint(event.clientX, event.clientY);
    if (!place || !box.contains(place.offsetNode) || !event.dataTransfer) return;
    const text = pastedText(event.dataTransfer);
    let at = positionOf(box, place.offsetNode, place.offset);
    const from = dragged;
    // Its end is told to letters that are no longer there.
    dragged = undefined;
    if (from && !event.ctrlKey) {
      const [start, end] = from;
      if (start <= at && at <= end) return;
      typeText(app, from, '');
      if (at > end) at -= end - start;
    }
    typeText(app, [at, at], text);
  }

  function followSelection() {
    if (isComposing) return;
    const selected = selectionIn(box);
    if (document.activeElement !== box) showSelection(box, present()?.selected ?? [0, 0]);
    else if (selected) selectTyped(app, selected);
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
  on('dragstart', ({ dataTransfer }) => {
    dragged = present()?.selected;
    copy(dataTransfer);
  });
  on('dragend', () => {
    dragged = undefined;
  });
  on('drop', drop);
  return () => listening.abort();
}
