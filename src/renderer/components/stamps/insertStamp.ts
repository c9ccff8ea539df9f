import { STAMP_PRESETS } from '../../../core/comments/stampPresets';
import { t } from '../../i18n';
import { addComment, mayComment } from '../../state/comments/comments';
import { setStatus } from '../../state/frame/status';
import { knownStamps, loadStampLibrary } from '../../state/stamps/stampLibrary';
import { toolSettings, toolUsed } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import { newStamp } from '../comments/creation/newStamp';
import { currentPageElement } from '../kit/keys/viewerKeys';
import { middleInSight } from '../kit/pageLayers/middleInSight';
import { type PageDrop, placeOfDrop } from '../kit/pageLayers/pageDrops';

/** In its own size, where it was dropped or amid what is seen of the current page. */
export async function insertStamp(app: AppWindow, id: string, drop?: PageDrop) {
  if (!mayComment(app)) return;
  const element = drop?.element ?? currentPageElement(app);
  // Before the library may be read: the view may be moved meanwhile.
  const place = element && placeOfDrop(app, drop ?? { element, ...middleInSight(element) });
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
