import { intersect, type Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import { totalRotation } from '../../../../core/document/pageSize';
import { visualSize } from '../../../../core/document/viewGeometry';
import type { ImageEffect } from '../../../../core/images/imageEffects';
import { t } from '../../../i18n';
import { drawPicture, encodeCanvas } from '../../../pdf/canvas';
import { pngWithEffect } from '../../../pdf/creation/images';
import { renderAreaPng } from '../../../pdf/drawing/areaPicture';
import type { Picture } from '../../../pdf/imageFiles';
import { sizeIn } from '../../../pdf/source';
import { baseName, documentState, sourceLookup } from '../../../state/document';
import { mayCopy, mayModify } from '../../../state/protection';
import { setStatus } from '../../../state/status';
import { chooseTool } from '../../../state/tools';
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
  const isAllowed =
    (action === 'effect' || mayCopy(app)) &&
    (action === 'copy' || action === 'save' || mayModify(app, t('Modifier un objet')));
  if (!source || !size || !isAllowed) return false;

  const area = intersect(rect, size.view);
  const rotation = totalRotation(size, page.rotation);
  const place = { page, key, rect: area ?? rect, rotation };
  let toEdit: PictureFile | undefined;
  let isDone = false;
  await app.run(t('image de l’objet'), async app => {
    const stored = await storedImage(source, page, rect, key);
    const finest = stored?.pixelsPerPoint ?? 0;
    const png = area && (await renderAreaPng(page, source, area, { withoutAnnotations: true, finest }));
    if (!png) return setStatus(app, t('Objet trop petit.'));
    const compact = (bytes: Uint8Array) => (stored?.isPhoto ? asPhoto(bytes) : { format: 'png' as const, bytes });
    if (action === 'copy') {
      await copyPicture(app, png, visualSize(place.rect, rotation));
      setStatus(app, t('Image copiée : collez-la (Ctrl + V) dans Word, Outlook…'));
      isDone = true;
    } else if (action === 'save') {
      isDone = await save(app, page, png);
    } else if (action === 'edit') {
      toEdit = await compact(png);
    } else if (effect) {
      isDone = replaceByPicture(app, place, await compact(await pngWithEffect(png, effect, app.signal)));
      tellWhetherBack(app, isDone);
      // There it can be selected, and changed further.
      if (isDone) chooseTool(app, 'select');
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

const asPhoto = async (png: Uint8Array): Promise<PictureFile> => ({
  format: 'jpg',
  bytes: await encodeCanvas(await drawPicture(png), 'image/jpeg'),
});

async function save(app: AppWindow, { id }: PageRef, png: Uint8Array) {
  const x = app.get(documentState).pages.findIndex(page => page.id === id) + 1;
  const name = `${t('{baseName} - image page {x}', { baseName: app.get(baseName), x })}.png`;
  const where = await app.platform.saveFile(png, name, { name: t('Image PNG'), extensions: ['png'] });
  if (where) setStatus(app, t('Image enregistrée : {where}', { where }));
  return !!where;
}
