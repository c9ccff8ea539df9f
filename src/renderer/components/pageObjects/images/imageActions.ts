import type { PageRef } from '../../../../core/document/pageRef';
import { intersect, type Rect } from '../../../../core/geometry/geometry';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { visualSize } from '../../../../core/geometry/viewGeometry';
import type { ImageEffect } from '../../../../core/images/imageEffects';
import { t } from '../../../i18n';
import { withEffect } from '../../../pdf/creation/images';
import { renderArea } from '../../../pdf/drawing/areaPicture';
import { sizeIn } from '../../../pdf/opening/source';
import type { PictureToEmbed } from '../../../pdf/pictures/imageFiles';
import { selectObjects } from '../../../state/addedObjects';
import { sourceLookup } from '../../../state/document/document';
import { mayCopy, mayModify } from '../../../state/document/protection';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { editInExternalProgram, tellWhetherBack } from '../../addedObjects/externalEditor';
import { savePicture } from '../../addedObjects/pictures';
import { copyPicture } from '../../kit/pictureClipboard';
import { replaceWithImage } from './replaceWithImage';
import { storedImage } from './storedImage';

/**
 * Copies or saves what a page shows in a rectangle around objects of its own; or changes it, and puts it in the place of
 * the one object that `key` names. It answers whether that was done: for "edit" once the other program has ended.
 */
export async function pageObjectImage(
  app: AppWindow,
  page: PageRef,
  rect: Rect,
  action: 'copy' | 'save' | 'edit' | 'effect',
  key = '',
  effect?: ImageEffect,
): Promise<boolean> {
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  const leaves = action !== 'effect';
  const changes = action === 'edit' || action === 'effect';
  if (!source || !size || (leaves && !mayCopy(app)) || (changes && !mayModify(app, t('Modifier un objet'))))
    return false;

  const area = intersect(rect, size.view) ?? rect;
  const rotation = totalRotation(size, page.rotation);
  const place = { page, key, rect: area, rotation };
  let toEdit: Pick<PictureToEmbed, 'format' | 'bytes'> | undefined;
  let isDone = false;
  await app.run(t('image de l’objet'), async app => {
    const stored = await storedImage(source, page, rect, key);
    const format = changes && stored?.isPhoto ? 'jpg' : 'png';
    const drawing = { withoutAnnotations: true, finest: stored?.pixelsPerPoint };
    const bytes = await renderArea(page, source, area, format, drawing);
    if (!bytes) return setStatus(app, t('Objet trop petit.'));
    if (action === 'copy') {
      await copyPicture(app, bytes, visualSize(area, rotation));
      setStatus(app, t('Image copiée : collez-la (Ctrl + V) dans Word, Outlook…'));
      isDone = true;
    } else if (action === 'save') {
      isDone = await savePicture(app, page.id, { format, bytes });
    } else if (action === 'edit') {
      toEdit = { format, bytes };
    } else if (effect) {
      const picture = await withEffect({ format, bytes }, effect, app.signal);
      const changed = await replaceWithImage(app, place, picture);
      isDone = !!changed;
      tellWhetherBack(app, isDone);
      if (changed) selectObjects(app, page.id, [changed]);
    }
  });
  // The window can be used meanwhile.
  if (toEdit)
    await editInExternalProgram(app, toEdit, async edited => {
      isDone = !!(await replaceWithImage(app, place, edited));
      return isDone;
    });
  return isDone;
}
