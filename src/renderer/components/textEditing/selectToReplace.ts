// What is selected of a paragraph to be replaced. The mark that makes it an item of a list stays, and goes with a whole item.

import { markOf } from '../../../core/text/lines/listItems';
import type { Span } from '../../state/typing/typedHistory';
import { selectionIn, showSelection } from '../kit/typedBox/boxPlaces';

const words = new Intl.Segmenter('fr', { granularity: 'word' });

/** Between whose letters, or after which, a caret is. */
export function wordAt(text: string, caret: number): Span {
  const parts = words.segment(text);
  const [after, before] = [parts.containing(caret), parts.containing(caret - 1)];
  const word = !after?.isWordLike && before?.isWordLike ? before : after;
  return word ? [word.index, word.index + word.segment.length] : [caret, caret];
}

/** Some systems take the space after a word too. */
export function isWordAt(text: string, caret: number, [from, to]: Span) {
  const [start, end] = wordAt(text, caret);
  return start < end && from === start && from + text.slice(from, to).trimEnd().length === end;
}

const lineStart = (text: string, at: number) => text.slice(0, at).lastIndexOf('\n') + 1;

/** The texts that were taken as a whole by clicks or Ctrl+A, without their marks. */
const taken = new WeakMap<HTMLElement, string>();

function take(box: HTMLElement, text: Span) {
  taken.set(box, String([text, box.textContent]));
  showSelection(box, text);
}

/** For a third click: browsers take one of the lines that a text fills, each of which is an element of its own. */
export function selectLine(box: HTMLElement) {
  const text = box.textContent;
  const [at = 0] = selectionIn(box) ?? [];
  const start = lineStart(text, at);
  const end = text.indexOf('\n', at);
  take(box, [start + markOf(text.slice(start)).length, end < 0 ? text.length : end]);
}

/** All of it, and asked again, the mark of its only item too. */
export function selectText(box: HTMLElement | null) {
  if (!box) return;
  const text = box.textContent;
  const [first = '', ...others] = text.split('\n');
  const own: Span = [others.some(markOf) ? 0 : markOf(first).length, text.length];
  if (String(selectionIn(box)) === String(own)) showSelection(box, [0, text.length]);
  else take(box, own);
}

/** What goes when a selection is deleted: an item that was taken as a whole leaves neither its mark nor its line. */
export function deletedWith(box: HTMLElement, [from, to]: Span): Span {
  const text = box.textContent;
  const start = lineStart(text, from);
  if (from === start || taken.get(box) !== String([[from, to], text])) return [from, to];
  return to < text.length ? [start, to + 1] : [Math.max(0, start - 1), to];
}

/** A pasted item brings its own mark, in the place of the one that it would come after. */
export function withOwnMark(text: string, [from, to]: Span, pasted: string): Span {
  const start = lineStart(text, from);
  const mark = markOf(text.slice(start));
  return mark && from === start + mark.length && markOf(pasted) ? [start, to] : [from, to];
}
