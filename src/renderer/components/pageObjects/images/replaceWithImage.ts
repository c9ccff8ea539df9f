import type { PageRef } from '../../../../core/document/pageRef';
import type { Rect } from '../../../../core/geometry/geometry';
import { addObject, setObjectEdit } from '../../../../core/opening/pageEdits';
import { editedBBox } from '../../../../core/pageObjects/editGeometry';
import { blankEdit } from '../../../../core/pageObjects/objectEdit';
import { t } from '../../../i18n';
import type { PictureToEmbed } from '../../../pdf/pictures/imageFiles';
import { sourceLookup } from '../../../state/document/document';
import { mayModify } from '../../../state/document/protection';
import type { AppWindow } from '../../../window/appWindow';
import { imageObject } from '../../addedObjects/pictures';
import { findPage } from '../editPageObjects';
import { objectIn } from './objectIn';

interface ReplacedObject {
  /** As it was when the picture was made of it: the user may have changed it since. */
  page: PageRef;
  key: string;
  rect: Rect;
  /** Of the page as the picture shows it. */
  rotation: number;
}

const editOf = ({ objectEdits }: PageRef, key: string) => objectEdits.find(({ id }) => id === key) ?? blankEdit(key);

/**
 * Hides an object of a page and adds a picture where it is by then, as one step of undo. Gives the picture's id; none when
 * the object is gone.
 */
export async function replaceWithImage(
  app: AppWindow,
  { page: before, key, rect, rotation }: ReplacedObject,
  picture: Pick<PictureToEmbed, 'format' | 'bytes'>,
): Promise<string | undefined> {
  const present = findPage(app, before.id);
  const source = present && app.get(sourceLookup)(present.sourceId);
  const isSameFile = present?.sourceId === before.sourceId && present.pageIndex === before.pageIndex;
  // A protected document goes on with the file that was saved, which has all edits.
  if (!source || (!isSameFile && !(await objectIn(rect, source, present, key)))) return undefined;

  const page = findPage(app, before.id);
  const edit = page && editOf(page, key);
  if (!edit || edit.deleted || !mayModify(app, t('Modifier un objet'))) return undefined;
  const old = isSameFile ? editOf(before, key) : edit;
  const moved = editedBBox(rect, {
    ...blankEdit(key),
    offset: [edit.offset[0] - old.offset[0], edit.offset[1] - old.offset[1]],
    scale: (edit.scale ?? 1) / (old.scale ?? 1),
  });
  const object = imageObject(picture, moved, rotation);
  app.doc.update(pages => addObject(setObjectEdit(pages, page.id, { ...edit, deleted: true }), page.id, object));
  return object.id;
}
