// Pictures that are put on a page, changed there and saved to a file.

import { type AddedImage, newObjectId } from '../../../core/addedObjects/addedObject';
import { IMAGE_EXTENSIONS } from '../../../core/creation/fileKinds';
import { centerOf, fitInto, type Point, type Rect, type Size } from '../../../core/geometry/geometry';
import { displaySize, totalRotation } from '../../../core/geometry/pageSize';
import { rectAroundCenter, visualSize } from '../../../core/geometry/viewGeometry';
import type { ImageEffect } from '../../../core/images/imageEffects';
import { t } from '../../i18n';
import { withEffect } from '../../pdf/creation/images';
import { sizeIn } from '../../pdf/opening/source';
import { type PictureToEmbed, readPicture } from '../../pdf/pictures/imageFiles';
import { binaries } from '../../state/comments/comments';
import { baseName, documentState, sourceLookup } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { chooseTool } from '../../state/tools';
import { displayPages, viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { pick } from '../../window/pick';
import { saveMade } from '../files/saving/writeMade';
import { copiedPicture } from '../kit/pictureClipboard';
import { placeObjects, replaceObjects } from './editObjects';

/** Without a page, a picture comes to the one in view; without a centre, to its middle. */
interface Place {
  pageId?: string;
  center?: Point;
  /** The picture fills as much of this box as it can. */
  box?: Rect;
  /** In points, as it is seen. */
  size?: Size;
}

const MOST_OF_PAGE = 0.5;

type PictureFile = Pick<PictureToEmbed, 'format' | 'bytes'>;

export const imageObject = ({ format, bytes }: PictureFile, rect: Rect, rotation: number) =>
  ({
    id: newObjectId(),
    kind: 'image',
    rect,
    rotation,
    format,
    binary: binaries.keep(bytes),
    opacity: 1,
  }) satisfies AddedImage;

export async function insertImageFile(app: AppWindow) {
  const [file] = await pick(app).images(t('Image à insérer'), [...IMAGE_EXTENSIONS], false);
  if (file) await insertImage(app, file);
}

export const insertImage = (app: AppWindow, file: { name: string; bytes: Uint8Array }, place?: Place) =>
  app.run(t('Image'), async () => {
    // The user may turn the pages meanwhile.
    const pageId = place?.pageId ?? app.get(documentState).pages[app.get(viewPosition).current]?.id;
    const picture = await readPicture(file);
    const page = app.get(displayPages).find(({ id }) => id === pageId);
    const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
    if (!size) return;
    const rotation = totalRotation(size, page.rotation);
    const shown = displaySize(size, page.rotation);
    const room = place?.box ? visualSize(place.box, rotation) : place?.size;
    const part = room ? 1 : MOST_OF_PAGE;
    const most = { width: shown.width * part, height: shown.height * part };
    const fitted = fitInto(
      picture.width,
      picture.height,
      Math.min(room?.width ?? Infinity, most.width),
      Math.min(room?.height ?? Infinity, most.height),
    );
    const { width, height } = room || fitted.width < picture.width ? fitted : picture;
    const rect = rectAroundCenter(place?.center ?? centerOf(size.view), width, height, rotation);
    if (!placeObjects(app, page.id, [imageObject(picture, rect, rotation)])) return;
    chooseTool(app, 'select');
    setStatus(app, t('Image insérée : déplacez-la, ou agrandissez-la avec la poignée en bas à droite.'));
  });

export async function pastePicture(app: AppWindow) {
  const picture = await copiedPicture();
  if (!picture) return setStatus(app, t('Le presse-papiers ne contient pas d’image à coller.'));
  const { size, ...file } = picture;
  await insertImage(app, file, size && { size });
}

/** Where a picture comes in the place of another on a page turned so far. */
export type PlaceIn = (rect: Rect, rotation: number) => Rect;

/** Gives an added picture another content, where and as it is by then. */
export function changePicture(
  app: AppWindow,
  pageId: string,
  objectId: string,
  { format, bytes }: PictureFile,
  placeIn: PlaceIn = rect => rect,
) {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const object = page?.objects.find(({ id }) => id === objectId);
  if (object?.kind !== 'image') return false;
  const rect = placeIn(object.rect, object.rotation);
  return replaceObjects(app, pageId, [{ ...object, rect, format, binary: binaries.keep(bytes) }]);
}

export const bytesOf = ({ binary }: AddedImage) => {
  const bytes = binaries.get(binary);
  if (!bytes) throw new Error(t('Image illisible'));
  return bytes;
};

export const applyEffect = (app: AppWindow, pageId: string, image: AddedImage, effect: ImageEffect) =>
  app.run(t('Image'), async ({ signal }) => {
    const changed = await withEffect({ format: image.format, bytes: bytesOf(image) }, effect, signal);
    if (changePicture(app, pageId, image.id, changed)) setStatus(app, t('Effet appliqué à l’image.'));
  });

export const saveImage = (app: AppWindow, pageId: string, image: AddedImage) =>
  app.run(t('Image'), async app => savePicture(app, pageId, { format: image.format, bytes: bytesOf(image) }));

/** Named after the page that it comes from. False when the user gives it up. */
export async function savePicture(app: AppWindow, pageId: string, { format, bytes }: PictureFile): Promise<boolean> {
  const x = app.get(documentState).pages.findIndex(({ id }) => id === pageId) + 1;
  const name = `${t('{baseName} - image page {x}', { baseName: app.get(baseName), x })}.${format}`;
  const filter = { name: format === 'png' ? t('Image PNG') : t('Image JPEG'), extensions: [format] };
  const where = await saveMade(app, bytes, name, filter);
  if (where) setStatus(app, t('Image enregistrée : {where}', { where }));
  return !!where;
}
