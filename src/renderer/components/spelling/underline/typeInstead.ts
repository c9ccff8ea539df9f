import type { WordSpan } from '../../../../core/spelling/words';
import { wordRanges } from './wordRanges';

/** Puts a text in the place of a word, as if it were typed: the field's own undo brings the word back. */
export function typeInstead(element: HTMLElement, span: WordSpan, text: string) {
  element.focus({ preventScroll: true });
  if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement)
    element.setSelectionRange(span.start, span.end);
  else {
    const [range] = wordRanges(element, [span]);
    if (!range) return;
    getSelection()?.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
    // What writes its text by itself is told as of a key, which the command below doesn't do.
    const typed = new InputEvent('beforeinput', {
      inputType: 'insertText',
      data: text,
      targetRanges: [new StaticRange(range)],
      bubbles: true,
      cancelable: true,
    });
    if (!element.dispatchEvent(typed)) return;
  }
  document.execCommand('insertText', false, text);
}
