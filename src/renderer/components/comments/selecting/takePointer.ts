import type { Annotation } from '../../../../core/comments/annotation';
import type { Off } from '../../../../shared/signal';
import { clearSelection, isOnText } from '../../kit/pageText/selectedText';

interface Handlers {
  find(event: MouseEvent): Annotation | undefined;
  /** Without a comment, nothing is under the pointer, or it is outside of the page. */
  hover(event: PointerEvent, comment?: Annotation): void;
  /** Answers whether it takes the press: what lies below gets it otherwise. */
  press(press: PointerEvent, comment: Annotation): boolean;
  /** When nobody has taken the press. */
  click(comment: Annotation): void;
  open(comment: Annotation): unknown;
  openMenu(event: MouseEvent, comment: Annotation): void;
}

/** The pages and their text answer to the pointer too: a comment comes before them, wherever it is drawn. */
export function takePointer(sheet: HTMLElement, handlers: Handlers): Off {
  const listening = new AbortController();
  const { signal } = listening;
  let pressed: { comment: Annotation; taken: boolean } | undefined;

  const on = <Type extends 'click' | 'dblclick' | 'mousedown' | 'contextmenu' | 'pointerdown' | 'pointermove'>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ) => sheet.addEventListener(type, listener, { capture: true, signal });

  on('pointermove', event => {
    if (event.pointerType !== 'touch' && event.buttons === 0) handlers.hover(event, handlers.find(event));
  });
  sheet.addEventListener('pointerleave', event => handlers.hover(event), { signal });

  on('pointerdown', event => {
    const comment = event.button === 0 ? handlers.find(event) : undefined;
    // A finger scrolls, and selects by a tap.
    const taken = !!comment && event.pointerType !== 'touch' && handlers.press(event, comment);
    pressed = comment && { comment, taken };
    if (taken) event.stopPropagation();
  });
  on('mousedown', event => {
    if (!pressed?.taken || event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    sheet.closest<HTMLElement>('.viewer')?.focus({ preventScroll: true, focusVisible: false });
    clearSelection();
  });
  on('click', event => {
    if (!pressed) return;
    if (!pressed.taken) {
      const isLink = event.target instanceof Element && event.target.closest('.page-link');
      // A drag over the text ends with a click too.
      if (isLink || getSelection()?.isCollapsed === false || handlers.find(event) !== pressed.comment) return;
      handlers.click(pressed.comment);
    }
    event.stopPropagation();
  });
  on('dblclick', event => {
    // A card that was pressed is another element by now.
    if (!pressed) return;
    event.stopPropagation();
    handlers.open(pressed.comment);
  });
  on('contextmenu', event => {
    const comment = isSelectedText(event) ? undefined : handlers.find(event);
    if (!comment) return;
    event.preventDefault();
    event.stopPropagation();
    handlers.openMenu(event, comment);
  });
  return () => listening.abort();
}

/** A selected text is to be copied, whatever marks it. */
const isSelectedText = ({ target }: MouseEvent) =>
  isOnText(target) && getSelection()?.isCollapsed === false && getSelection()?.containsNode(target as Node, true);
