// An area of a page that the user has traced, and its picture.
import { totalRotation } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { sourceLookup } from '../../../state/document/document';
import { pageNumbers } from '../../../state/document/sourceLists';
import { setNotice } from '../../../state/frame/status';
import { displayPages } from '../../../state/viewer/viewer';
import type { PickedZone } from '../../../state/viewer/zonePick';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { areaPicture } from '../pages/areaPicture';

/** The page as it is shown, with its file and its whole rotation. */
export function pageOfZone(app: AppWindow, { pageId }: PickedZone) {
  const page = app.get(displayPages).find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const size = page && sizeIn(source, page);
  return source && size && { page, source, rotation: totalRotation(size, page.rotation) };
}

export const numberOf = (app: AppWindow, { pageId }: PickedZone) => app.get(pageNumbers).get(pageId) ?? 0;

export function refuse(app: AppWindow, reason: string) {
  setNotice(app, reason);
  return false;
}

/** Hands the picture of the area on, if there may be one. */
export async function withPicture(
  app: ActionWindow,
  area: PickedZone,
  use: (png: Uint8Array<ArrayBuffer>) => Promise<unknown>,
  { tooSmall = t('Zone trop petite.'), transparent = false } = {},
) {
  if (pageOfZone(app, area)?.source.rights?.copying === false)
    return refuse(app, t('L’auteur de ce document interdit la copie de son contenu.'));
  const png = await areaPicture(app, area, { transparent });
  return png ? use(png) : refuse(app, tooSmall);
}
