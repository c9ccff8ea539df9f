// Objects as pictures, which the rest of the program and other programs can take.
import type { ImageEffect } from '../../../core/images/imageEffects';
import { t } from '../../i18n';
import { mayModify } from '../../state/document/protection';
import { displayPages } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { boxAround, type ChosenObjects, deleteObjects } from './editPageObjects';
import { pageObjectImage } from './images/imageActions';

/** Takes them as they look, without what lies over or under them. Answers whether that was done. */
export async function pictureAction(
  app: AppWindow,
  chosen: ChosenObjects,
  action: 'copy' | 'save' | 'edit' | 'effect',
  effect?: ImageEffect,
): Promise<boolean> {
  const page = app.get(displayPages).find(({ id }) => id === chosen.pageId);
  const area = boxAround(app, chosen);
  return (
    !!page &&
    !!area &&
    pageObjectImage(
      app,
      page,
      area,
      action,
      chosen.objects.map(({ key }) => key),
      effect,
    )
  );
}

/** Copies objects. They are cut only once the copy is there. */
export async function copyObjects(app: AppWindow, chosen: ChosenObjects, cuts: boolean) {
  if (cuts && !mayModify(app, t('Couper'))) return;
  if ((await pictureAction(app, chosen, 'copy')) && cuts) deleteObjects(app, chosen);
}
