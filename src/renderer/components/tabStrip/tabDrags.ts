// Only the page under the pointer handles the drop of a tab, and only the page that began the drag handles its end.
import type { DragEvent as ReactDragEvent } from 'react';
import { isRecord, parseJson } from '../../../shared/json';
import type { Platform } from '../../platform/platform';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

const TAB_TYPE = 'application/x-ostrel-pdf-tab';
/** So many pixels under the strip still count as the strip. */
const BAND = 28;

/** The offsets are those of the pointer in the page, where it stays when the tab becomes a window. */
interface DraggedTab {
  id: number;
  offsetX: number;
  offsetY: number;
}

/** Before which tab a dragged one would land. */
export const tabDrop = defineSlice({ position: null as number | null });

let dragged: DraggedTab | undefined;

export function startTabDrag({ clientX, clientY, dataTransfer }: ReactDragEvent, id: number) {
  dragged = { id, offsetX: clientX, offsetY: clientY };
  dataTransfer.setData(TAB_TYPE, JSON.stringify(dragged));
  dataTransfer.effectAllowed = 'move';
}

/**
 * Ends the drag of a tab that was not dropped on this page. Only the core knows whether the pointer is over the desktop
 * or over a window of ours, where it does nothing: the browser reports a move in both cases.
 */
export function endTabDrag(tabs: Platform['tabs']) {
  if (dragged) tabs.detach(dragged.id, { offsetX: dragged.offsetX, offsetY: dragged.offsetY });
  dragged = undefined;
}

function positionAt({ clientX, clientY }: DragEvent) {
  const strip = document.querySelector('.doc-tabs');
  if (!strip?.checkVisibility() || clientY > strip.getBoundingClientRect().bottom + BAND) return null;
  const boxes = Array.from(strip.querySelectorAll('.doc-tab'), tab => tab.getBoundingClientRect());
  return boxes.filter(({ left, width }) => left + width / 2 <= clientX).length;
}

/** A tab can be dropped anywhere in the page, whether that shows a strip or not. */
export function followTabDrags(app: AppWindow) {
  const listening = new AbortController();
  function on(type: 'dragenter' | 'dragover' | 'dragleave' | 'drop' | 'dragend', listener: (drag: DragEvent) => void) {
    const forTabs = (drag: DragEvent) => drag.dataTransfer?.types.includes(TAB_TYPE) && listener(drag);
    addEventListener(type, forTabs, { capture: true, signal: listening.signal });
  }
  const mark = (position: number | null) => app.set(tabDrop, { position });
  function accept(drag: DragEvent) {
    drag.preventDefault();
    mark(positionAt(drag));
  }

  on('dragenter', accept);
  on('dragover', accept);
  on('dragleave', ({ relatedTarget }) => relatedTarget || mark(null));
  on('dragend', () => mark(null));
  on('drop', drop => {
    drop.preventDefault();
    dragged = undefined;
    mark(null);
    const tab = parseJson(drop.dataTransfer?.getData(TAB_TYPE));
    if (!isRecord(tab) || !Number.isInteger(tab.id)) return;
    const [id, offsetX, offsetY] = [Number(tab.id), Number(tab.offsetX) || 0, Number(tab.offsetY) || 0];
    const position = positionAt(drop);
    if (position !== null) app.platform.tabs.attach(id, position);
    else app.platform.tabs.detach(id, { x: drop.screenX, y: drop.screenY, offsetX, offsetY });
  });
  return () => listening.abort();
}
