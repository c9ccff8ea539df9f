/*
 * Lets a paragraph be moved or widened by its handles and turns the finished drag into an edit.
 * While the pointer moves, only element styles change; the document is touched once, on release.
 * Pointer distances are in screen pixels, offsets are converted by toPage, and widths are divided
 * by the scale into points.
 */
import { applyLinear, type Point } from '../../../core/geometry/geometry';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { editOf, makeEdit } from '../../pdf/editing/pageEditing';
import { documentState } from '../../state/document/document';
import { applyEdit } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { followDrag } from '../kit/gestures/followDrag';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { pictureOfBox } from '../kit/pages/pictureOfBox';
import { directionsOf, placeText } from './textPlace';

/** In points. */
const LEAST_CHANGE = 0.5;
/**
 * In points as well: dragging a width of 100 back by 90 gives 20, not 10.
 */
const LEAST_WIDTH = 20;

interface Drag {
  /** What the pressed handle does. */
  kind: 'move' | 'width';
  press: PointerEvent;
  /** The element of the paragraph. */
  element: HTMLElement;
  /** Where its lines lead to within the element. */
  ahead: Point;
  /** The element that has the page's picture: a copy of what is printed follows the pointer. */
  picture: Element | null;
}

/** On the layer, where its lines lead to. */
export function lineDirection(block: TextBlock, { toLayer, scale }: Pick<PageFrame, 'toLayer' | 'scale'>): Point {
  // Dividing by the scale takes the zoom out again, so that a drag's share along the lines stays
  // in pixels.
  const [x, y] = applyLinear(toLayer, directionsOf(block).along);
  return [x / scale, y / scale];
}

/** One handle of a paragraph moves it, the other changes its width. */
export function dragParagraph(app: AppWindow, frame: PageFrame, block: TextBlock, drag: Drag) {
  const { kind, press, element, ahead, picture } = drag;
  const { page, scale, toPage } = frame;
  const copy = document.createElement('div');
  copy.className = 'paragraph-copy';
  const [right, down] = lineDirection(block, frame);
  /** Along the lines, in pixels. */
  const widening = (dx: number, dy: number) => dx * right + dy * down;

  function begin() {
    element.classList.add('dragged');
    // A width drag leaves the copy empty: it serves as a frame whose edge follows the pointer.
    if (kind !== 'width' && picture)
      copy.append(pictureOfBox(picture, element.getBoundingClientRect(), devicePixelRatio));
    element.append(copy);
  }
  function follow(dx: number, dy: number) {
    if (kind !== 'width') return Object.assign(element.style, { translate: `${dx}px ${dy}px` });
    const wider = widening(dx, dy);
    // A negative inset pushes the edge outwards: with `ahead` [1, 0] and 30 pixels wider, right
    // becomes -30px and top 0px. With [-1, 0] it is the left edge that moves.
    const side = (direction: number, before: 'left' | 'top', after: 'right' | 'bottom') => ({
      [direction > 0 ? after : before]: `${-wider * Math.abs(direction)}px`,
    });
    return Object.assign(copy.style, side(ahead[0], 'left', 'right'), side(ahead[1], 'top', 'bottom'));
  }

  followDrag(press, {
    begin,
    move: (_event, dx, dy) => follow(dx, dy),
    end(release) {
      // Cleared before the check for a release, so a drag that is broken off leaves no trace
      // either.
      copy.remove();
      element.classList.remove('dragged');
      element.style.translate = '';
      if (!release) return;
      // Read afresh: the frame holds the page as it was when the drag began.
      const present = app.get(documentState).pages.find(({ id }) => id === page.id);
      const edit = present && editOf(present, block);
      const [dx, dy] = [release.clientX - press.clientX, release.clientY - press.clientY];
      if (kind !== 'width') {
        // A distance, not a place: only the linear part of the matrix applies. The result is added
        // to an offset the paragraph already has.
        const [x, y] = applyLinear(toPage, [dx, dy]);
        const [fromX, fromY] = edit?.offset ?? [0, 0];
        return applyEdit(app, page.id, block, makeEdit(block, edit, { offset: [fromX + x, fromY + y] }));
      }
      const wider = widening(dx, dy) / scale;
      // The width as placed with the edits so far, so that a second drag goes on from the first.
      const { width } = placeText(block, makeEdit(block, edit, {}));
      if (Math.abs(wider) > LEAST_CHANGE)
        applyEdit(app, page.id, block, makeEdit(block, edit, { width: Math.max(LEAST_WIDTH, width + wider) }));
    },
  });
}
