import { shownEditor } from '../../../state/frame/frame';
import { shownPages, viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { focusedElement, topOverlay } from './focus';

/** Of the main view, which comes first, unless the advanced editor covers it. */
const viewerElement = () => document.querySelector<HTMLElement>('.viewer:not([inert] *)');

export const focusViewer = () => viewerElement()?.focus({ preventScroll: true, focusVisible: false });

export const currentPageElement = (app: AppWindow) =>
  viewerElement()?.querySelector(`.viewer-page[data-index="${app.get(viewPosition).current}"]`);

/** Nothing lies over the document, and it has the keys: also when nothing has the focus. */
export function hasViewerKeys(app: AppWindow) {
  const [view, focused] = [viewerElement(), focusedElement()];
  return !!view && (!focused || focused === view) && !topOverlay() && !app.get(shownEditor);
}

const DIRECTIONS: Readonly<Record<string, number>> = {
  ArrowDown: 1,
  ArrowRight: 1,
  PageDown: 1,
  ' ': 1,
  ArrowUp: -1,
  ArrowLeft: -1,
  PageUp: -1,
};

/**
 * The keys scroll the document also when nothing has the focus. Page by page, they turn the page where they can scroll
 * no further: then the answer is true.
 */
export function scrollByKey(app: AppWindow, { key, shiftKey, ctrlKey, altKey }: KeyboardEvent) {
  const direction = key === ' ' && shiftKey ? -1 : DIRECTIONS[key];
  if (!direction || ctrlKey || altKey || (shiftKey && key !== ' ')) return false;
  if (!focusedElement()) focusViewer();
  const view = viewerElement();
  if (!view || view !== focusedElement() || !app.get(shownPages)) return false;

  const [at, most] =
    key === 'ArrowLeft' || key === 'ArrowRight'
      ? [view.scrollLeft, view.scrollWidth - view.clientWidth]
      : [view.scrollTop, view.scrollHeight - view.clientHeight];
  if ((direction > 0 ? most - at : at) > 1) return false;
  app.command(direction > 0 ? 'nextPage' : 'previousPage');
  return true;
}
