import { rectInstead } from '../../../core/geometry/rectInstead';
import { t } from '../../i18n';
import { type PictureToEmbed, readPicture } from '../../pdf/pictures/imageFiles';
import { selectedObjects } from '../../state/addedObjects';
import { baseName } from '../../state/document/document';
import { loadDocOptions } from '../../state/files/docOptions';
import { setNotice, setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { bytesOf, changePicture, type PlaceIn } from './pictures';

/**
 * Opens a picture in the user's program. `replace` gets what he has made of it, and where that comes in its place: he may
 * have cropped it. It answers whether the place is still there: the window can be used meanwhile.
 */
export async function editInExternalProgram(
  app: AppWindow,
  { format, bytes: given }: Pick<PictureToEmbed, 'format' | 'bytes'>,
  replace: (edited: PictureToEmbed, placeIn: PlaceIn) => boolean | Promise<boolean>,
) {
  setStatus(app, t('Image ouverte dans le programme de retouche : enregistrez-la puis fermez le programme.'));
  try {
    const name = `${app.get(baseName)} - image.${format}`;
    const bytes = await app.platform.editImageExternal(name, given, loadDocOptions().imageEditor);
    if (!bytes) return setStatus(app, t('Image inchangée.'));
    const [before, edited] = [await readPicture({ name, bytes: given }), await readPicture({ name, bytes })];
    const placeIn: PlaceIn = (rect, rotation) => rectInstead(rect, rotation, before, edited);
    tellWhetherBack(app, await replace(edited, placeIn));
  } catch (error) {
    setNotice(app, (error as Error).message);
  }
}

/** Of a picture that was to come back changed. */
export function tellWhetherBack(app: AppWindow, isBack: boolean) {
  if (isBack) setStatus(app, t('Image modifiée remise dans le document.'));
  else setNotice(app, t('L’image modifiée n’a pas été reprise : elle n’est plus dans le document.'));
}

export function editSelectedImage(app: AppWindow) {
  const { page, objects = [] } = app.get(selectedObjects) ?? {};
  const [image] = objects;
  if (!page || image?.kind !== 'image')
    return setStatus(
      app,
      t('Sélectionnez une image ajoutée, ou utilisez le clic droit sur une image avec l’outil Modifier un objet.'),
    );
  const { format } = image;
  void editInExternalProgram(app, { format, bytes: bytesOf(image) }, (edited, placeIn) =>
    changePicture(app, page.id, image.id, edited, placeIn),
  );
}
