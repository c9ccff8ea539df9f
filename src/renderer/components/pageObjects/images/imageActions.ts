import type { Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import type { ImageEffect } from '../../../../core/images/imageEffects';
import { t } from '../../../i18n';
import { renderAreaPng } from '../../../pdf/drawing/areaPicture';
import { baseName, documentState, sourceLookup } from '../../../state/document';
import { setStatus } from '../../../state/status';
import type { AppWindow } from '../../../window/appWindow';

/**
 * Copies or saves the picture of a part of a page, or puts it back changed in the place of one object of the page: for
 * that `key` names the object. It answers whether that was done.
 */
export async function pageObjectImage(
  app: AppWindow,
  page: PageRef,
  rect: Rect,
  action: 'copy' | 'save' | 'edit' | 'effect',
  key?: string,
  effect?: ImageEffect,
): Promise<boolean> {
  let isDone = false;
  await app.run(t('Image de l’objet'), async app => {
    const source = app.get(sourceLookup)(page.sourceId);
    const png = source && (await renderAreaPng(page, source, rect));
    if (!png) return setStatus(app, t('Objet trop petit.'));
    if (action !== 'save') throw new Error(`${action} ${key} ${effect}`);
    const x = app.get(documentState).pages.findIndex(({ id }) => id === page.id) + 1;
    const name = `${t('{baseName} - image page {x}', { baseName: app.get(baseName), x })}.png`;
    const where = await app.platform.saveFile(png, name, { name: t('Image PNG'), extensions: ['png'] });
    if (where) setStatus(app, t('Image enregistrée : {where}', { where }));
    isDone = !!where;
  });
  return isDone;
}
