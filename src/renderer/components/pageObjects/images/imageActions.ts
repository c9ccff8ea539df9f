import { intersect, type Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import { totalRotation } from '../../../../core/document/pageSize';
import { visualSize } from '../../../../core/document/viewGeometry';
import type { ImageEffect } from '../../../../core/images/imageEffects';
import { t } from '../../../i18n';
import { pngWithEffect } from '../../../pdf/creation/images';
import { renderAreaPng } from '../../../pdf/drawing/areaPicture';
import { sizeIn } from '../../../pdf/source';
import { baseName, documentState, sourceLookup } from '../../../state/document';
import { mayCopy, mayModify } from '../../../state/protection';
import { setStatus } from '../../../state/status';
import { chooseTool } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import { editInExternalProgram, tellWhetherBack } from '../../objects/externalEditor';
import { copyPicture } from '../../objects/pictureClipboard';
import { replaceByPicture } from './replaceByPicture';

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
  const area = size && intersect(rect, size.view);
  const isAllowed =
    (action === 'effect' || mayCopy(app)) &&
    (action === 'copy' || action === 'save' || mayModify(app, t('Modifier un objet')));
  if (!source || !size || !isAllowed) return false;

  const rotation = totalRotation(size, page.rotation);
  const place = { page, key, rect: area ?? rect, rotation };
  let picture: Uint8Array<ArrayBuffer> | null = null;
  let isDone = false;
  await app.run(t('image de l’objet'), async app => {
    picture = area ? await renderAreaPng(page, source, area, { withoutAnnotations: true }) : null;
    if (!picture) return setStatus(app, t('Objet trop petit.'));
    if (action === 'copy') {
      await copyPicture(picture, visualSize(place.rect, rotation));
      setStatus(app, t('Image copiée : collez-la (Ctrl + V) dans Word, Outlook…'));
      isDone = true;
    } else if (action === 'save') {
      isDone = await save(app, page, picture);
    } else if (effect) {
      const bytes = await pngWithEffect(picture, effect, app.signal);
      isDone = replaceByPicture(app, place, { format: 'png', bytes });
      tellWhetherBack(app, isDone);
      // There it can be selected, and changed further.
      if (isDone) chooseTool(app, 'select');
    }
  });
  // The window can be used meanwhile.
  if (picture && action === 'edit')
    await editInExternalProgram(app, { format: 'png', bytes: picture }, edited => {
      isDone = replaceByPicture(app, place, edited);
      return isDone;
    });
  return isDone;
}

async function save(app: AppWindow, { id }: PageRef, png: Uint8Array) {
  const x = app.get(documentState).pages.findIndex(page => page.id === id) + 1;
  const name = `${t('{baseName} - image page {x}', { baseName: app.get(baseName), x })}.png`;
  const where = await app.platform.saveFile(png, name, { name: t('Image PNG'), extensions: ['png'] });
  if (where) setStatus(app, t('Image enregistrée : {where}', { where }));
  return !!where;
}
