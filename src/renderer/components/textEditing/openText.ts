// Which paragraph is opened.
import { inflate, isInRect, type Matrix, type Point, type Rect, transformRect } from '../../../core/document/geometry';
import type { TextBlock } from '../../../core/text/textBlocks';
import { pageTextBlocks } from '../../pdf/pageEditing';
import { documentState, sourceLookup } from '../../state/document';
import { textEditing } from '../../state/textEditing';
import { finishTyping } from '../../state/typing';
import type { AppWindow } from '../../window/appWindow';
import { focusViewer } from '../viewer/viewerKeys';
import { openParagraph } from './openParagraph';

/** By the id of a page; none for one that has left the document. */
export async function blocksOf(app: AppWindow, pageId: string): Promise<readonly TextBlock[]> {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  return source ? pageTextBlocks(source, page.pageIndex) : [];
}

/** The paragraph after the one that is being typed, or before it. At either end of the page the typing ends. */
export async function openNext(app: AppWindow, step: 1 | -1) {
  const { typed } = app.get(textEditing);
  if (!typed) return;
  const { pageId, block } = typed;
  const blocks = await blocksOf(app, pageId);
  // Something else has been opened meanwhile.
  if (app.get(textEditing).typed?.block !== block) return;
  const next = blocks[blocks.findIndex(({ key }) => key === block.key) + step];
  if (next) return openParagraph(app, pageId, next);
  finishTyping(app);
  focusViewer();
}

/** In pixels: one hits a paragraph also beside its letters. */
const REACH = 3;

/** Of those that lie over each other, the smallest is meant. Boxes are in page space. */
export function blockUnder(
  point: Point,
  placed: readonly { block: TextBlock; box: Rect }[],
  toLayer: Matrix,
): TextBlock | undefined {
  const area = ({
    block: {
      bbox: [x1, y1, x2, y2],
    },
  }: (typeof placed)[number]) => (x2 - x1) * (y2 - y1);
  const hits = placed.filter(({ box }) => isInRect(point, inflate(transformRect(toLayer, box), REACH)));
  return hits.sort((a, b) => area(a) - area(b))[0]?.block;
}
