/*
 * Puts a clip art picture on a page in one of two ways. `traceClipArt` switches to the tool and
 * leaves the picture in shared state for the next gesture on a page, while `dropClipArt` inserts
 * it at once where the drag ended.
 */
import type { ClipArtItem } from '../../../bridge/clipArt';
import type { NewFile } from '../../../bridge/files';
import { t } from '../../i18n';
import { objectsUi } from '../../state/addedObjects';
import { setHint } from '../../state/frame/status';
import { chooseTool, toolSettings } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import { insertImage } from '../addedObjects/pictures';
import { type PageDrop, placeOfDrop } from '../kit/pageLayers/pageDrops';
import { nameOf } from './names';
import { shownName } from './systemImages';

/** The next rectangle or click on a page places it. */
export function traceClipArt(app: AppWindow, picture: NewFile) {
  chooseTool(app, 'clipArt');
  // Another tool may still be in force; the picture and the hint would then wait for a gesture
  // that means something else.
  if (app.get(toolSettings).tool !== 'clipArt') return;
  app.set(objectsUi, { clipArt: picture });
  setHint(
    app,
    t(
      '« {name} » : tracez un rectangle sur la page à la taille voulue (un clic : taille par défaut ; Échap : annuler).',
      { name: nameOf(picture.name) },
    ),
  );
}

export async function dropClipArt(app: AppWindow, dragged: string, drop: PageDrop) {
  const place = placeOfDrop(app, drop);
  if (!place) return;
  const { pageId, center } = place;
  await app.run(t('Image'), async app => {
    const item: ClipArtItem = JSON.parse(dragged);
    // The drag carried only the item's description, so the bytes are read here.
    const bytes = await app.platform.clipArt.read(item.category, item.name);
    await insertImage(app, { name: shownName(item), bytes }, { pageId, center });
  });
}
