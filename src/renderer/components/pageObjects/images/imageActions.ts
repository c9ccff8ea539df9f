/*
 * Makes a picture of objects of a page and copies it, saves it, or puts a changed one in the
 * object's place. The objects are drawn alone into a temporary view, and the area around them is
 * rendered from that. Copying, saving and effects end within the run; for an external program the
 * run just prepares the picture and a replace function, and the wait for the program comes after
 * it. One flag, set along each path, is the answer.
 */
import type { PageRef } from '../../../../core/document/pageRef';
import { areaOf, intersect, type Rect } from '../../../../core/geometry/geometry';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { visualSize } from '../../../../core/geometry/viewGeometry';
import type { ImageEffect } from '../../../../core/images/imageEffects';
import { drawnBBox } from '../../../../core/pageObjects/editGeometry';
import { blankEdit } from '../../../../core/pageObjects/objectEdit';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { withEffect } from '../../../pdf/creation/images';
import { renderArea } from '../../../pdf/drawing/areaPicture';
import { pageObjects } from '../../../pdf/editing/pageObjects';
import { viewOfObjects } from '../../../pdf/editing/previews';
import { sizeIn } from '../../../pdf/opening/source';
import type { PictureToEmbed } from '../../../pdf/pictures/imageFiles';
import { sourceLookup } from '../../../state/document/document';
import { mayCopy, mayModify } from '../../../state/document/protection';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { editInExternalProgram, tellWhetherBack } from '../../addedObjects/externalEditor';
import { type PlaceIn, savePicture } from '../../addedObjects/pictures';
import { copyPicture } from '../../kit/pictureClipboard';
import { replaceWithImage } from './replaceWithImage';
import { storedImage } from './storedImage';

/**
 * Copies or saves objects of a page as they look, within a rectangle around them; or changes the picture of the only one,
 * where it stands. Nothing that lies over or under them is in it. Answers whether that was done: for "edit" once the
 * other program has ended.
 */
export async function pageObjectImage(
  app: AppWindow,
  page: PageRef,
  around: Rect,
  action: 'copy' | 'save' | 'edit' | 'effect',
  keys: readonly string[],
  effect?: ImageEffect,
): Promise<boolean> {
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  const leaves = action !== 'effect';
  const changes = action === 'edit' || action === 'effect';
  // "edit" needs both permissions: the picture leaves the program and comes back as a change.
  if (!source || !size || (leaves && !mayCopy(app)) || (changes && !mayModify(app, t('Modifier un objet'))))
    return false;

  const rotation = totalRotation(size, page.rotation);
  // Set inside the run and used after it. Until then replace answers false, and toEdit stays
  // undefined for the other actions or when the run ends early.
  let toEdit: Pick<PictureToEmbed, 'format' | 'bytes'> | undefined;
  let replace = async (_: Pick<PictureToEmbed, 'bytes'>, _placeIn?: PlaceIn) => false;
  let isDone = false;
  await app.run(t('image de l’objet'), async app => {
    // A change works on the first object found; the others matter for copying and saving.
    const [object, ...others] = (await pageObjects(source, page.pageIndex)).filter(({ key }) => keys.includes(key));
    if (!object) return setStatus(app, t('Objet trop petit.'));
    const edit = page.objectEdits.find(({ id }) => id === object.key);
    // Several objects have no single stored image, so they are rendered without its resolution or
    // its bytes.
    const stored = others.length ? undefined : await storedImage(source, page, object);
    const whole = changes ? drawnBBox(object.bbox, edit) : around;
    // An object wholly off the page has no part in view and is then taken whole.
    const rect = intersect(whole, size.view) ?? whole;
    // What else is done to it goes on with the changed picture.
    const drawn = changes
      ? { ...page, objectEdits: [compact({ ...blankEdit(object.key), picture: edit?.picture })] }
      : page;
    // If drawn still had the object's turn and scale, they would be in the new pixels and be
    // applied again by the edit, which replaceWithImage keeps.
    const { view, destroy } = await viewOfObjects(drawn, source, { keys, areBare: changes });
    // Enlarging spreads the stored pixels: 4 per point at scale 2 leaves 2 per point. For a change
    // the object is drawn at its own scale, so nothing is divided.
    const finest = stored && stored.pixelsPerPoint / (changes ? 1 : (edit?.scale ?? 1));
    const isPhoto = changes && stored?.isPhoto;
    const drawing = compact({ withoutAnnotations: true, transparent: true, finest, isPhoto });
    // The view is destroyed even when rendering fails.
    const picture = await renderArea(page, view, rect, drawing).finally(destroy);
    if (!picture) return setStatus(app, t('Objet trop petit.'));

    // What reaches beyond the page is cut.
    const isWhole = areaOf(rect) > 0.99 * areaOf(whole);
    // The stored photo stands in for the rendering when nothing is changed, more than 99 percent
    // of the area is on the page and the rendered picture is solid.
    const photo = !changes && isWhole && picture.isSolid ? stored?.photoAt(rotation) : undefined;

    // placeIn may give the new picture another rectangle than the one rendered; by default it
    // stays the same.
    replace = ({ bytes }, placeIn = rect => rect) =>
      replaceWithImage(app, { page, object, rect: placeIn(rect, rotation), rotation }, bytes);
    if (action === 'copy') {
      await copyPicture(app, picture.bytes, visualSize(rect, rotation), photo);
      setStatus(app, t('Image copiée : collez-la (Ctrl + V) dans Word, Outlook…'));
      isDone = true;
    } else if (action === 'save') {
      isDone = await savePicture(app, page.id, photo ? { format: 'jpg', bytes: photo } : picture);
    } else if (action === 'edit') {
      toEdit = picture;
    } else if (effect) {
      // False when the object was deleted or has gone while the effect was computed.
      isDone = await replace(await withEffect(picture, effect, app.signal));
      tellWhetherBack(app, isDone);
    }
  });
  // The window can be used meanwhile.
  if (toEdit)
    await editInExternalProgram(app, toEdit, async (edited, placeIn) => {
      // Each picture that comes back sets the flag anew, so the last one decides the answer.
      isDone = await replace(edited, placeIn);
      return isDone;
    });
  return isDone;
}
