import { STAMP_PRESETS } from '../../../core/comments/stampPresets';
import { totalRotation } from '../../../core/document/pageSize';
import { pointFromViewFraction } from '../../../core/document/viewGeometry';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import { addComment, mayComment } from '../../state/comments/comments';
import { sourceLookup } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { knownStamps, loadStampLibrary } from '../../state/stamps/stampLibrary';
import { toolSettings, toolUsed } from '../../state/tools';
import { displayPages } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { newStamp } from '../comments/creation/newStamp';
import { middleInSight } from '../kit/middleInSight';
import { currentPageElement } from '../kit/viewerKeys';

/** Where a stamp was dropped. */
export interface StampDrop {
  /** The page as the viewer shows it. */
  element: Element;
  clientX: number;
  clientY: number;
}

function placeOf(app: AppWindow, element: Element, { clientX, clientY }: Omit<StampDrop, 'element'>) {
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

/** In its own size, where it was dropped or amid what is seen of the current page. */
export async function insertStamp(app: AppWindow, id: string, drop?: StampDrop) {
  if (!mayComment(app)) return;
  const element = drop?.element ?? currentPageElement(app);
  // Before the library may be read: the view may be moved meanwhile.
  const place = element && placeOf(app, element, drop ?? middleInSight(element));
  if (!place) return;
  const known = knownStamps();
  // Another window may have made it a moment ago.
  const isKnown = [...STAMP_PRESETS, ...known].some(stamp => stamp.id === id);
  const own = isKnown ? known : await loadStampLibrary();
  const stamp = newStamp(app, id, own)(place.center, place.rotation, place.view);
  addComment(app, place.pageId, stamp);
  if (app.get(toolSettings).tool === 'stamp') toolUsed(app);
  setStatus(
    app,
    t('Tampon « {label} » posé, page {page} : déplacez-le, ou redimensionnez-le par ses poignées.', {
      label: stamp.label,
      page: place.number,
    }),
  );
}
