import { intersect, type Rect } from '../../../core/document/geometry';
import { nearestPiece, type TextLine, textLines } from '../../../core/viewer/nearestText';
import { slantOf, TEXT_RUN } from './selectedText';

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

/** On the page of a layer, that nearest to a point of the window; nothing on a page without text. */
export function placeNear(layer: Element, { clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>) {
  const text = layer.querySelector('.textLayer');
  if (!text) return undefined;
  const page = layer.getBoundingClientRect();
  const { runs, boxes, lines, upright } = measure(text, page);
  const [x, y] = [clientX - page.left, clientY - page.top];
  const run = runs[nearestPiece(lines, boxes, upright ? [y, x] : [x, y]) ?? -1];
  return run && placeIn(run, upright ? clientY : clientX, upright);
}

const characters = new Intl.Segmenter();

/** The browser's own search for a place would find the layers above the text. */
function placeIn(run: Text, at: number, upright: boolean): TextPlace {
  const caret = new Range();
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
