import { intersect, type Point, type Rect } from '../../../../core/geometry/geometry';
import { isInText, nearestPiece, type TextLine, textLines } from '../../../../core/viewer/nearestText';
import type { Tool } from '../../../state/tools';
import { isOnText, slantOf, TEXT_RUN } from './selectedText';

/** A place between two characters. */
export type TextPlace = readonly [node: Text, offset: number];

interface PageText {
  /** For which size of the page it holds. */
  width: number;
  runs: readonly Text[];
  /** From the corner of the page. */
  boxes: readonly Rect[];
  lines: readonly TextLine[];
  /** Most of the text runs up or down the screen. Then x and y are exchanged in the boxes. */
  upright: boolean;
}

const measured = new WeakMap<Element, PageText>();

function runsUpright(text: Element, runs: readonly Text[]) {
  const turned = Number(text.getAttribute('data-main-rotation'));
  const isUpright = (run: Text) => Math.abs(Math.sin(((turned + slantOf(run)) * Math.PI) / 180)) > 0.7;
  return runs.reduce((sum, run) => sum + (isUpright(run) ? run.length : -run.length), 0) > 0;
}

function measure(text: Element, page: DOMRect): PageText {
  const known = measured.get(text);
  if (known?.width === page.width) return known;
  const shown = Array.from(text.querySelectorAll(TEXT_RUN)).flatMap(({ firstChild: run }) => {
    if (!(run instanceof Text) || !run.data.trim()) return [];
    const box = (run.parentElement as Element).getBoundingClientRect();
    const rect: Rect = [box.left - page.left, box.top - page.top, box.right - page.left, box.bottom - page.top];
    return intersect(rect, [0, 0, page.width, page.height]) ? { run, rect } : [];
  });
  const runs = shown.map(({ run }) => run);
  const upright = runsUpright(text, runs);
  const boxes = shown.map(({ rect: [x1, y1, x2, y2] }): Rect => (upright ? [y1, x1, y2, x2] : [x1, y1, x2, y2]));
  const found = { width: page.width, runs, boxes, lines: textLines(boxes), upright };
  measured.set(text, found);
  return found;
}

type Spot = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** The text of the page of a layer, with the size of that page and a point of the window among its boxes. */
function textAround(layer: Element, { clientX, clientY }: Spot) {
  const text = layer.querySelector('.textLayer');
  if (!text) return undefined;
  const page = layer.getBoundingClientRect();
  const measured = measure(text, page);
  const [x, y] = [clientX - page.left, clientY - page.top];
  return { ...measured, page, at: (measured.upright ? [y, x] : [x, y]) as Point };
}

/** Of the width of a page: wider blank paper beside a line is no margin, and may hold a picture. */
const WIDEST_MARGIN = 1 / 4;

/**
 * Whether a drag from there selects text. With the tool "select" that is so in the text and its margins: from elsewhere a
 * drag traces a zone.
 */
export function selectsText(layer: Element, press: Spot & Pick<MouseEvent, 'target' | 'shiftKey'>, tool: Tool) {
  if (press.shiftKey || isOnText(press.target)) return true;
  const around = textAround(layer, press);
  if (!around) return false;
  const { lines, at, page } = around;
  if (tool !== 'select') return lines.length > 0;
  return isInText(lines, at, WIDEST_MARGIN * Math.min(page.width, page.height));
}

/**
 * On the page of a layer, that nearest to a point of the window; nothing on a page without text. `start` is where the drag
 * began that ends there.
 */
export function placeNear(layer: Element, spot: Spot, start?: TextPlace) {
  const around = textAround(layer, spot);
  if (!around) return undefined;
  const { runs, boxes, lines, upright, at } = around;
  const { clientX, clientY } = spot;
  const began = start && boxes[runs.indexOf(start[0])];
  const run = runs[nearestPiece(lines, boxes, at, began) ?? -1];
  return run && placeIn(run, upright ? clientY : clientX, upright);
}

/** The browser's own search for a place would find the layers above the text. */
function placeIn(run: Text, at: number, upright: boolean): TextPlace {
  const caret = new Range();
  const characters = new Intl.Segmenter();
  let [nearest, distance] = [0, Infinity];
  for (const offset of [...Array.from(characters.segment(run.data), ({ index }) => index), run.length]) {
    caret.setStart(run, offset);
    caret.collapse(true);
    const { left, top } = caret.getBoundingClientRect();
    const found = Math.abs((upright ? top : left) - at);
    if (found < distance) [nearest, distance] = [offset, found];
  }
  return [run, nearest];
}
