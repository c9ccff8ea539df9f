// An editable element whose text is `textContent`: where the letters and the selection are in it.

/** The name of a highlight. */
export const WAITING = 'typed-selection';

/** The letters as they are drawn, one for one. */
export const shownText = (text: string) => text.replace(/[\u2007\u202f]/g, '\xa0').replace(/[^\S\n\xa0\ufeff]/g, ' ');

/** The position in the text of a place in the box. */
export function positionOf(box: HTMLElement, node: Node, offset: number) {
  const range = new Range();
  range.setStart(box, 0);
  range.setEnd(node, offset);
  return range.toString().length;
}

function placeOf(box: HTMLElement, position: number): [node: Node, offset: number] {
  const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  let left = position;
  let last: Node | undefined;
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    const { length } = node as Text;
    // After a line feed, the next line begins, and after U+000E the next column.
    if (left < length || (left === length && !'\n\u000e'.includes((node as Text).data.at(-1) ?? '')))
      return [node, left];
    left -= length;
    last = node;
  }
  const lastLine = box.querySelector('br');
  if (lastLine?.parentNode) return [lastLine.parentNode, [...lastLine.parentNode.childNodes].indexOf(lastLine)];
  return last && !left ? [last, (last as Text).length] : [box, box.childNodes.length];
}

/** What is selected in a box; nothing where the selection is elsewhere. */
export function selectionIn(box: HTMLElement): [start: number, end: number] | undefined {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range || !box.contains(range.commonAncestorContainer)) return undefined;
  return [
    positionOf(box, range.startContainer, range.startOffset),
    positionOf(box, range.endContainer, range.endOffset),
  ];
}

/** The position that is nearest to a point of the window. */
export function positionAt(box: HTMLElement, x: number, y: number) {
  const { left, top, right, bottom } = box.getBoundingClientRect();
  const within = (at: number, from: number, to: number) => Math.min(Math.max(at, from + 1), to - 1);
  const place = document.caretPositionFromPoint(within(x, left, right), within(y, top, bottom));
  if (!place || !box.contains(place.offsetNode)) return undefined;
  const position = positionOf(box, place.offsetNode, place.offset);
  return position - Number(isAfterLineSpace(box, place));
}

/** A line may end with a space: what is typed there belongs to the word before it. */
function isAfterLineSpace(box: HTMLElement, { offsetNode, offset }: CaretPosition) {
  if (!(offsetNode instanceof Text) || offset < offsetNode.length || !offsetNode.data.endsWith(' ')) return false;
  const line = [...box.children].find(row => row.contains(offsetNode));
  const rest = new Range();
  rest.setStart(offsetNode, offset);
  rest.setEnd(line ?? box, (line ?? box).childNodes.length);
  return !!line?.nextElementSibling && !rest.toString();
}

/** The letters between two positions. */
export function rangeIn(box: HTMLElement, selected: readonly [number, number]) {
  const range = new Range();
  const [start, end] = selected.map(position => placeOf(box, position));
  if (start) range.setStart(...start);
  if (end) range.setEnd(...end);
  return range;
}

/** From where the selection began. Beyond the first or the last line, all that lies on the way there. */
export function selectUpTo(box: HTMLElement, x: number, y: number) {
  const { length } = box.textContent;
  const isBeyond = (end: number) => linesTo(box, { x, y }, end) * (end ? -1 : 1) > 1;
  const position = isBeyond(0) ? 0 : isBeyond(length) ? length : positionAt(box, x, y);
  if (position !== undefined && selectionIn(box)) getSelection()?.extend(...placeOf(box, position));
}

/** Whether the caret is in the first line of the box, or in the last: its lines may lead anywhere on the screen. */
export function isInOuterLine(box: HTMLElement, which: 'first' | 'last') {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  if (!focusNode || !box.contains(focusNode)) return false;
  const lines = linesTo(box, caretBox(focusNode, focusOffset), which === 'first' ? 0 : box.textContent.length);
  return Math.abs(lines) < 1 / 2;
}

/** How many lines farther down a position of the text is than a point of the window. */
function linesTo(box: HTMLElement, { x, y }: { x: number; y: number }, position: number) {
  const place = caretBox(...placeOf(box, position));
  const { c, d } = new DOMMatrix(getComputedStyle(box.parentElement ?? box).transform);
  const down = ((place.x - x) * c + (place.y - y) * d) / Math.hypot(c, d);
  return down / Number.parseFloat(getComputedStyle(box).lineHeight);
}

/** The middle of the caret there would be. */
export function caretBox(node: Node, offset: number): { x: number; y: number } {
  // A box that has just got the focus has its caret before the line, not before its first letter.
  const line = node.childNodes[offset];
  const letters = line && document.createTreeWalker(line, NodeFilter.SHOW_TEXT).nextNode();
  if (letters) return caretBox(letters, 0);

  const range = new Range();
  range.setStart(node, offset);
  const element = node instanceof Element ? (node.childNodes[offset] ?? node) : node.parentElement;
  const { left, top, width, height } =
    range.getClientRects()[0] ??
    (element instanceof Element ? element : node.parentElement)?.getBoundingClientRect() ??
    new DOMRect();
  return { x: left + width / 2, y: top + height / 2 };
}

/** While the focus is in the ribbon or a dialog, what they will format is still seen. */
export function showSelection(box: HTMLElement, selected: readonly [number, number]) {
  CSS.highlights.delete(WAITING);
  const [start, end] = selected.map(position => placeOf(box, position));
  if (!start || !end) return;
  if (document.activeElement === box) {
    if (String(selectionIn(box)) !== String(selected)) getSelection()?.setBaseAndExtent(...start, ...end);
  } else if (selected[0] < selected[1] && !selectionIn(box)) {
    CSS.highlights.set(WAITING, new Highlight(rangeIn(box, selected)));
  }
}

const MARGIN_PX = 12;

/** Brings the caret back into view, as browsers do for what they type themselves. */
export function revealCaret(box: HTMLElement) {
  const view = box.closest('.viewer');
  const selection = getSelection();
  if (!view || document.activeElement !== box || !selection?.rangeCount) return;
  const { endContainer, endOffset } = selection.getRangeAt(0);
  const caret = new Range();
  caret.setStart(endContainer, endOffset);
  const lines = caret.getClientRects().length ? caret : box;
  const { left, top, right, bottom } = lines.getBoundingClientRect();
  const seen = view.getBoundingClientRect();
  const beyond = (from: number, to: number, first: number, length: number) =>
    from < first ? from - first - MARGIN_PX : to > first + length ? to - first - length + MARGIN_PX : 0;
  view.scrollBy(beyond(left, right, seen.left, view.clientWidth), beyond(top, bottom, seen.top, view.clientHeight));
}
