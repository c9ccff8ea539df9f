import {
  applyLinear,
  applyMatrix,
  centerOf,
  isInRect,
  type Point,
  type Rect,
  transformRect,
  vectorBetween,
} from '../../../../core/geometry/geometry';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { editOf, knownEditBox, makeEdit } from '../../../pdf/editing/pageEditing';
import { editsInPicture } from '../../../pdf/editing/previews';
import type { EngineDocument } from '../../../pdf/opening/engine';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { blockUnder } from '../../textEditing/blockUnder';
import { textBeside } from '../../textEditing/textBeside';
import { placeText, roughBox } from '../../textEditing/textPlace';
import type { PlacedText } from '../../textEditing/usePlacedTexts';

export interface SeenText extends PlacedText {
  /** It is drawn over the picture of the page: it has been typed lately. */
  isOver: boolean;
}

/**
 * The paragraphs of a page where the user sees them. Its record may be ahead of that: while a text makes room, those below
 * are moved in the record first, and the new picture takes a while. `layer` covers the page.
 */
export function seenTexts(
  frame: PageFrame,
  layer: Element,
  picture: EngineDocument | null,
  blocks: readonly TextBlock[],
): SeenText[] {
  const { page, toPage } = frame;
  const drawn = new Map(
    Array.from(layer.parentElement?.querySelectorAll('.typed-paragraph[data-block]') ?? [], text => {
      const { left, top, right, bottom } = text.getBoundingClientRect();
      const [from = [0, 0], to = [0, 0]] = [
        pixelIn(frame, layer, { clientX: left, clientY: top }),
        pixelIn(frame, layer, { clientX: right, clientY: bottom }),
      ];
      return [text.getAttribute('data-block'), transformRect(toPage, [...from, ...to])] as const;
    }),
  );
  const pictured = picture ? editsInPicture(picture) : page.textEdits;
  return blocks.map(block => {
    const over = drawn.get(block.key);
    if (over) return { block, edit: editOf(page, block), box: over, isOver: true };
    const edit = pictured.find(({ id }) => id === block.key);
    return { block, edit, box: (edit && knownEditBox(edit)) ?? roughBox(block, edit), isOver: false };
  });
}

/**
 * What was deleted is found only in its place. A press beside a text means that text, but never one in another cell of a
 * table: `cellAt` tells around which cell a point of the page lies.
 */
export function textAt(
  pixel: Point,
  texts: readonly SeenText[],
  { toLayer, toPage }: PageFrame,
  cellAt: (point: Point) => Rect | undefined,
) {
  const written = texts.filter(({ edit, isOver }) => isOver || edit?.text !== '');
  const point = applyMatrix(toPage, pixel);
  function beside() {
    const cell = cellAt(point);
    return textBeside(point, cell ? written.filter(({ box }) => isInRect(centerOf(box), cell)) : written);
  }
  const block =
    blockUnder(
      pixel,
      written.filter(({ isOver }) => isOver),
      toLayer,
    ) ??
    blockUnder(pixel, written, toLayer) ??
    blockUnder(pixel, texts, toLayer) ??
    beside();
  return texts.find(text => text.block === block);
}

/** How far a text stands from where it is seen, in pixels: it opens in the place that it has now. */
export function movedSince({ block, edit, isOver }: SeenText, { page, toLayer }: PageFrame): Point {
  if (isOver) return [0, 0];
  function cornerOf(edit: TextEdit | undefined): Point {
    const { toPage } = placeText(block, edit ?? makeEdit(block, undefined, {}));
    return [toPage[4], toPage[5]];
  }
  return applyLinear(toLayer, vectorBetween(cornerOf(edit), cornerOf(editOf(page, block))));
}
