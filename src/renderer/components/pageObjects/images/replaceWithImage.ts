import type { PageRef } from '../../../../core/document/pageRef';
import { boundsUnder, type Rect } from '../../../../core/geometry/geometry';
import { setObjectEdit } from '../../../../core/opening/pageEdits';
import { editedBBox, editTransform } from '../../../../core/pageObjects/editGeometry';
import { blankEdit, type ObjectPicture } from '../../../../core/pageObjects/objectEdit';
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { t } from '../../../i18n';
import { binaries } from '../../../state/comments/comments';
import { sourceLookup } from '../../../state/document/document';
import { mayModify } from '../../../state/document/protection';
import type { AppWindow } from '../../../window/appWindow';
import { findPage } from '../editPageObjects';
import { objectIn } from './objectIn';

interface ReplacedObject extends Omit<ObjectPicture, 'binary'> {
  /** As it was when the picture was made of it: the user may have changed it since. */
  page: PageRef;
  object: PageObject;
}

const editOf = ({ objectEdits }: PageRef, key: string) => objectEdits.find(({ id }) => id === key) ?? blankEdit(key);

/** Where a protected document goes on with the file that was saved, the objects stand as they were edited before. */
function placeInSaved({ page, object, rect }: ReplacedObject): Rect | undefined {
  const edit = editOf(page, object.key);
  const { rotation, flipH, flipV } = edit;
  return rotation || flipH || flipV ? undefined : boundsUnder(editTransform(object.bbox, edit), rect);
}

/**
 * Puts a picture in the place of an object of a page, which keeps all that is done to it. Answers whether that was
 * done: not when the object is gone.
 */
export async function replaceWithImage(
  app: AppWindow,
  replaced: ReplacedObject,
  picture: Uint8Array,
): Promise<boolean> {
  const { page: before, object, rotation } = replaced;
  const { key } = object;
  const present = findPage(app, before.id);
  const source = present && app.get(sourceLookup)(present.sourceId);
  const isSameFile = present?.sourceId === before.sourceId && present.pageIndex === before.pageIndex;
  const rect = isSameFile ? replaced.rect : placeInSaved(replaced);
  const isThere =
    isSameFile || (source && (await objectIn(editedBBox(object.bbox, editOf(before, key)), source, present, key)));
  const page = findPage(app, before.id);
  const edit = page && editOf(page, key);
  if (!rect || !isThere || !edit || edit.deleted || !mayModify(app, t('Modifier un objet'))) return false;

  const changed = { ...edit, picture: { binary: binaries.keep(picture), rect, rotation } };
  app.doc.update(pages => setObjectEdit(pages, page.id, changed));
  return true;
}
