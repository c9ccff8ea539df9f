import type { AppWindow } from '../../window/appWindow';
import { isModal } from '../kit/focus';

/** The type of what is dragged: the id of a stamp. */
export const STAMP_DRAG = 'application/x-ostrel-stamp';

/** The pages take stamps, also from the panel of another window. */
export function followStampDrops(app: AppWindow) {
  const listening = new AbortController();
  const { signal } = listening;
  function accept(drag: DragEvent) {
    const { dataTransfer, target } = drag;
    if (drag.defaultPrevented || !dataTransfer?.types.includes(STAMP_DRAG) || isModal()) return undefined;
    const element = target instanceof Element ? target.closest('.viewer-page') : null;
    if (!element) return undefined;
    drag.preventDefault();
    dataTransfer.dropEffect = 'copy';
    return { element, id: dataTransfer.getData(STAMP_DRAG) };
  }
  addEventListener('dragover', accept, { signal });
  addEventListener(
    'drop',
    drop => {
      const { id, element } = accept(drop) ?? {};
      const { clientX, clientY } = drop;
      if (id && element)
        void import('./insertStamp').then(({ insertStamp }) => insertStamp(app, id, { element, clientX, clientY }));
    },
    { signal },
  );
  return () => listening.abort();
}
