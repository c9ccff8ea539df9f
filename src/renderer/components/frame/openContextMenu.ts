import type { AppWindow } from '../../window/appWindow';
import { focusedElement } from '../kit/keys/focus';
import { currentPageElement } from '../kit/keys/viewerKeys';

/** As a right click near the corner of what has the focus; in the document, of the current page. */
export function openContextMenu(app: AppWindow) {
  const focused = focusedElement();
  const isOnPage = !focused || focused.matches('.viewer');
  const active = document.getElementById(focused?.getAttribute('aria-activedescendant') ?? '');
  const element = isOnPage ? currentPageElement(app) : (active ?? focused);
  if (!element) return;

  const box = element.getBoundingClientRect();
  // The corner of a page may be scrolled out of view.
  const view = element.closest('.viewer')?.getBoundingClientRect() ?? box;
  const clientX = Math.max(box.left, view.left) + Math.min(box.width / 2, 24);
  const clientY = Math.max(box.top, view.top) + Math.min(box.height / 2, 16);
  const target = isOnPage ? document.elementFromPoint(clientX, clientY) : element;
  target?.dispatchEvent(
    new MouseEvent('contextmenu', { bubbles: true, cancelable: true, button: 2, clientX, clientY }),
  );
}
