import { totalRotation } from '../../../../core/geometry/pageSize';
import { pointFromViewFraction } from '../../../../core/geometry/viewGeometry';
import type { Off } from '../../../../shared/signal';
import { sizeIn } from '../../../pdf/opening/source';
import { sourceLookup } from '../../../state/document/document';
import { displayPages } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { isModal } from '../keys/focus';

/** Where something was dropped. */
export interface PageDrop {
  /** The page as the viewer shows it. */
  element: Element;
  clientX: number;
  clientY: number;
}

/** The pages take what is dragged as this type, also from a panel of another window. */
export function followPageDrops(type: string, take: (dragged: string, drop: PageDrop) => void): Off {
  const listening = new AbortController();
  const { signal } = listening;
  function accept(drag: DragEvent) {
    const { dataTransfer, target } = drag;
    if (drag.defaultPrevented || !dataTransfer?.types.includes(type) || isModal()) return undefined;
    const element = target instanceof Element ? target.closest('.viewer-page') : null;
    if (!element) return undefined;
    drag.preventDefault();
    dataTransfer.dropEffect = 'copy';
    return { element, dragged: dataTransfer.getData(type) };
  }
  addEventListener('dragover', accept, { signal });
  addEventListener(
    'drop',
    drop => {
      const { dragged, element } = accept(drop) ?? {};
      const { clientX, clientY } = drop;
      if (dragged && element) take(dragged, { element, clientX, clientY });
    },
    { signal },
  );
  return () => listening.abort();
}

/** In the document; undefined for a page that is no longer there. */
export function placeOfDrop(app: AppWindow, { element, clientX, clientY }: PageDrop) {
  const pages = app.get(displayPages);
  const index = pages.findIndex(({ id }) => id === element.getAttribute('data-page-id'));
  const page = pages[index];
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  const { left, top, width, height } = element.getBoundingClientRect();
  if (!size || !width || !height) return undefined;
  const rotation = totalRotation(size, page.rotation);
  const center = pointFromViewFraction((clientX - left) / width, (clientY - top) / height, size.view, rotation);
  return { pageId: page.id, number: index + 1, rotation, center, view: size.view };
}
