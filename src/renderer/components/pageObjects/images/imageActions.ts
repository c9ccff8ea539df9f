import { intersect, type Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import { totalRotation } from '../../../../core/document/pageSize';
import { visualSize } from '../../../../core/document/viewGeometry';
import type { ImageEffect } from '../../../../core/images/imageEffects';
import { t } from '../../../i18n';
import { withEffect } from '../../../pdf/creation/images';
import { renderArea } from '../../../pdf/drawing/areaPicture';
import type { Picture } from '../../../pdf/imageFiles';
import { sizeIn } from '../../../pdf/source';
import { baseName, documentState, sourceLookup } from '../../../state/document';
import { mayCopy, mayModify } from '../../../state/protection';
import { setStatus } from '../../../state/status';
import type { AppWindow } from '../../../window/appWindow';
import { editInExternalProgram, tellWhetherBack } from '../../objects/externalEditor';
import { copyPicture } from '../../objects/pictureClipboard';
import { replaceByPicture } from './replaceByPicture';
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

  const area = intersect(rect, size.view);
  const rotation = totalRotation(size, page.rotation);
  const place = { page, key, rect: area ?? rect, rotation };
  let toEdit: PictureFile | undefined;
  let isDone = false;
  await app.run(t('image de l’objet'), async app => {
    const stored = await storedImage(source, page, rect, key);
    const format = changes && stored?.isPhoto ? 'jpg' : 'png';
    const drawing = { withoutAnnotations: true, finest: stored?.pixelsPerPoint };
    const bytes = area && (await renderArea(page, source, area, format, drawing));
    if (!bytes) return setStatus(app, t('Objet trop petit.'));
    if (action === 'copy') {
      await copyPicture(app, bytes, visualSize(area, rotation));
      setStatus(app, t('Image copiée : collez-la (Ctrl + V) dans Word, Outlook…'));
      isDone = true;
    } else if (action === 'save') {
      isDone = await save(app, page, bytes);
    } else if (action === 'edit') {
      toEdit = { format, bytes };
    } else if (effect) {
      isDone = replaceByPicture(app, place, { format, bytes: await withEffect(bytes, format, effect, app.signal) });
      tellWhetherBack(app, isDone);
    }
  });
  // The window can be used meanwhile.
  if (toEdit)
    await editInExternalProgram(app, toEdit, edited => {
      isDone = replaceByPicture(app, place, edited);
      return isDone;
    });
  return isDone;
}

type PictureFile = Pick<Picture, 'format' | 'bytes'>;

async function save(app: AppWindow, { id }: PageRef, png: Uint8Array) {
  const x = app.get(documentState).pages.findIndex(page => page.id === id) + 1;
  const name = `${t('{baseName} - image page {x}', { baseName: app.get(baseName), x })}.png`;
  const where = await app.platform.saveFile(png, name, { name: t('Image PNG'), extensions: ['png'] });
  if (where) setStatus(app, t('Image enregistrée : {where}', { where }));
  return !!where;
}
