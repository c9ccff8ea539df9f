// What is selected on one page. `layer` covers the page's box; `toPage` leads from its pixels to page space.
import type { TextMark } from '../../../../core/comments/annotation';
import {
  intersect,
  invertMatrix,
  type Matrix,
  mergeLineRects,
  multiplyMatrices,
  type Point,
  type Rect,
  transformRect,
} from '../../../../core/geometry/geometry';
import { readingMatrix } from '../../../../core/geometry/viewGeometry';

export interface SelectedText {
  /** All of it, also where it goes on on another page. */
  text: string;
  /** In page space, one for each line on this page, in the order of the text. */
  lines: Rect[];
  /** The turn of the page at which they read upright; absent for 0. */
  rotation?: TextMark['rotation'];
  /** The lower left corner of its last piece, in pixels of the layer. */
  end: Point;
}

export const TEXT_RUN = '.textLayer span:not(.markedContent)';

/** Of a run on the unturned page, in degrees, clockwise. */
export const slantOf = ({ parentElement }: Text) =>
  Number.parseFloat(parentElement?.style.getPropertyValue('--rotate') || '0');

/** The turn of the page at which a run reads upright. */
const turnOf = (run: Text) => (((Math.round(-slantOf(run) / 90) * 90) % 360) + 360) % 360;

export const isOnText = (target: EventTarget | null) => target instanceof Element && target.matches(TEXT_RUN);

/** A selection counts for every page that it touches. */
export function rangeOn(layer: Element): Range | undefined {
  const selection = getSelection();
  const range = selection?.isCollapsed === false ? selection.getRangeAt(0) : undefined;
  return range?.intersectsNode(layer) ? range : undefined;
}

/** Text of a page is selected, in whichever view. */
export const hasPageText = () => [...document.querySelectorAll('.viewer')].some(rangeOn);

/** The engine's, which is loaded with the first text: there is no selection before. */
let cleanText = (text: string) => text;
export const cleanTextBy = (way: typeof cleanText) => {
  cleanText = way;
};

export const selectionText = () => cleanText(getSelection()?.toString() ?? '');

export const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim();

/** For a label. */
export function shortText(text: string) {
  const characters = Array.from(oneLine(text));
  return characters.length > 24 ? `${characters.slice(0, 23).join('')}…` : characters.join('');
}

/** In pixels of the layer. */
export function rectsIn(layer: Element, node: Node, start: number, end: number): Rect[] {
  const range = new Range();
  range.setStart(node, start);
  range.setEnd(node, end);
  const { x, y, width, height } = layer.getBoundingClientRect();
  return Array.from(
    range.getClientRects(),
    (box): Rect => [box.left - x, box.top - y, box.right - x, box.bottom - y],
  ).filter(rect => rect[2] - rect[0] >= 0.5 && rect[3] - rect[1] >= 0.5 && intersect(rect, [0, 0, width, height]));
}

/** The texts of a page that are selected, some of them only in part. */
export function runsOn(layer: Element): Text[] {
  const [range, text] = [rangeOn(layer), layer.querySelector('.textLayer')];
  if (!range || !text) return [];
  const found: Text[] = [];
  const runs = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
  for (let run = runs.nextNode() as Text | null; run; run = runs.nextNode() as Text | null)
    if (range.intersectsNode(run)) found.push(run);
  return found;
}

export function selectedText(layer: Element, toPage: Matrix): SelectedText | undefined {
  const range = rangeOn(layer);
  if (!range) return undefined;

  // Run by run: the range itself would also give the boxes of whole elements, as large as the page.
  const shown: Rect[] = [];
  const turns = new Map<number, number>();
  for (const run of runsOn(layer)) {
    const start = run === range.startContainer ? range.startOffset : 0;
    const end = run === range.endContainer ? range.endOffset : run.length;
    shown.push(...rectsIn(layer, run, start, end));
    turns.set(turnOf(run), (turns.get(turnOf(run)) ?? 0) + end - start);
  }
  const last = shown.at(-1);
  if (!last) return undefined;

  const [[turn] = [0]] = [...turns].sort(([, a], [, b]) => b - a);
  const toText = multiplyMatrices(toPage, readingMatrix(turn));
  const pieces = shown.map(rect => transformRect(toText, rect));
  const rankOf = (line: Rect) => pieces.findLastIndex(piece => String(intersect(piece, line)) === String(piece));
  const lines = mergeLineRects(pieces).sort((a, b) => rankOf(a) - rankOf(b));
  return { text: selectionText(), ...onPage(lines, turn), end: [last[0], last[3]] };
}

function onPage(lines: readonly Rect[], turn: number): Pick<SelectedText, 'lines' | 'rotation'> {
  const toPage = invertMatrix(readingMatrix(turn));
  const rotation = turn as TextMark['rotation'] | 0;
  return { lines: lines.map(line => transformRect(toPage, line)), ...(rotation && { rotation }) };
}

/** The place between two characters under the pointer, as a selection without width. */
export function caretAt(layer: Element, toPage: Matrix, { clientX, clientY }: MouseEvent): SelectedText | undefined {
  const { offsetNode: run, offset = 0 } = document.caretPositionFromPoint(clientX, clientY) ?? {};
  if (!(run instanceof Text) || !run.length || !layer.contains(run)) return undefined;
  const isAtEnd = offset >= run.length;
  const first = isAtEnd ? run.length - 1 : offset;
  const [shown] = rectsIn(layer, run, first, first + 1);
  if (!shown) return undefined;
  const turn = turnOf(run);
  const [left, bottom, right, top] = transformRect(multiplyMatrices(toPage, readingMatrix(turn)), shown);
  const x = isAtEnd ? right : left;
  return { text: '', ...onPage([[x, bottom, x, top]], turn), end: [shown[isAtEnd ? 2 : 0], shown[3]] };
}

export const clearSelection = () => getSelection()?.removeAllRanges();
