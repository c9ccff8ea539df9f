/*
 * Puts a picture on a page of the document as an image box. chooseImage gets a file from the
 * picker and hands it to insertPicture, which reads the picture first and looks up the page, its
 * size and the open draft only after that wait, so that they are current. A failed pick or read is
 * logged and told to the user, and adds nothing.
 */
import { extraId } from '../../../../core/advancedEditor/additions/advancedExtras';
import { type DrawnPlace, nextPlace, pictureFrame } from '../../../../core/advancedEditor/additions/placeBox';
import { IMAGE_EXTENSIONS } from '../../../../core/creation/fileKinds';
import { displaySize } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { pickImageFile, readPicture } from '../../../pdf/pictures/imageFiles';
import { say } from '../../../state/advancedEditor/editorUi';
import { pageInView } from '../../../state/advancedEditor/editorView';
import { binaries } from '../../../state/comments/comments';
import { documentState, sourceLookup } from '../../../state/document/document';
import { advancedEditor } from '../../../state/frame/frame';
import type { AppWindow } from '../../../window/appWindow';
import { addBox } from './changeBoxes';
import { pushing } from './looks';
import { placeFor } from './placeFor';

/** Without a place, it comes to the page on which one works. */
interface Target {
  pageId: string;
  place: DrawnPlace;
}

export async function insertPicture(app: AppWindow, file: { name: string; bytes: Uint8Array }, target?: Target) {
  const picture = await readPicture(file).catch(error => {
    console.error(error);
    return null;
  });
  if (!picture) return say(app, t('Image illisible.'));
  const { pages } = app.get(documentState);
  // A target names its page by id; if that page is no longer in the document, size stays undefined
  // and nothing is inserted.
  const page = target ? pages.find(({ id }) => id === target.pageId) : pageInView(app);
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  // The editor may have been closed meanwhile.
  if (!size || !app.get(advancedEditor).draft) return;
  const { format, bytes } = picture;
  // Without a target, nextPlace(0) only serves to get the frame's size: placeFor then looks for
  // the position.
  const frame = pictureFrame(picture, displaySize(size, page.rotation), target?.place ?? nextPlace(0));
  // The order of the spreads matters: the place from placeFor must come after the frame to replace
  // its position. With a target, the frame stays where it was drawn.
  addBox(app, {
    id: extraId('image'),
    kind: 'image',
    page: page.id,
    ...frame,
    ...(!target && placeFor(app, page.id, frame, pushing(app))),
    format,
    binary: binaries.keep(bytes),
    name: file.name,
    ...pushing(app),
  });
}

export async function chooseImage(app: AppWindow) {
  const file = await pickImageFile(app.platform, t('Image à insérer'), [...IMAGE_EXTENSIONS]).catch(error => {
    console.error(error);
    say(app, t('Image illisible.'));
    return null;
  });
  if (file) await insertPicture(app, file);
}
