import { least } from '../../../../shared/least';
import { caretBox, rangeIn, selectionIn } from './boxPlaces';

const letters = new Intl.Segmenter();

/**
 * After a line feed, browsers go up to the beginning of the text. Answers whether the caret was after one. The elements of
 * the box don't tell its lines: until it is known how a typed text is broken, several stand in one.
 */
export function moveToLineAbove(box: HTMLElement, isSelecting: boolean): boolean {
  const selection = getSelection();
  const [first, last] = selectionIn(box) ?? [];
  if (!selection?.focusNode || first === undefined || last === undefined) return false;
  const text = box.textContent;
  const at = selection.direction === 'backward' ? first : last;
  const start = text.lastIndexOf('\n', at - 1) + 1;
  if (!at || !start) return false;

  const { a, b, c, d } = new DOMMatrix(getComputedStyle(box.parentElement ?? box).transform);
  const placeOf = (node: Node, offset: number) => {
    const { x, y } = caretBox(node, offset);
    return { along: (x * a + y * b) / Math.hypot(a, b), down: (x * c + y * d) / Math.hypot(c, d) };
  };
  const placeAt = (position: number) => {
    const { startContainer, startOffset } = rangeIn(box, [position, position]);
    return placeOf(startContainer, startOffset);
  };
  const halfLine = Number.parseFloat(getComputedStyle(box).lineHeight) / 2;
  const isBeside = (one: { down: number }, other: { down: number }) => Math.abs(one.down - other.down) < halfLine;
  const caret = placeOf(selection.focusNode, selection.focusOffset);
  // Within a long line that is wrapped, the browser goes up by itself.
  if (at > start && !isBeside(caret, placeAt(start))) return false;

  const end = start - 1;
  const from = end && text.lastIndexOf('\n', end - 1) + 1;
  const endOfLine = placeAt(end);
  const places = [...letters.segment(text.slice(from, end)), { index: end - from }]
    .map(({ index }) => ({ position: from + index, ...placeAt(from + index) }))
    .filter(place => place.position === end || isBeside(place, endOfLine));
  const { position = end } = least(places, ({ along }) => Math.abs(along - caret.along)) ?? {};
  const { startContainer, startOffset } = rangeIn(box, [position, position]);
  if (isSelecting) selection.extend(startContainer, startOffset);
  else selection.collapse(startContainer, startOffset);
  return true;
}
