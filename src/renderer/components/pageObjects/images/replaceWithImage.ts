import type { Rect } from '../../../../core/document/geometry';
import { addObject, setObjectEdit } from '../../../../core/document/pageEdits';
import type { PageRef } from '../../../../core/document/pageRef';
import { blankEdit, editedBBox } from '../../../../core/pageObjects/objectEdit';
import { t } from '../../../i18n';
import type { Picture } from '../../../pdf/imageFiles';
import { documentState } from '../../../state/document';
import { selectObjects } from '../../../state/objects';
import { mayModify } from '../../../state/protection';
import type { AppWindow } from '../../../window/appWindow';
import { imageObject } from '../../objects/pictures';

interface ReplacedObject {
  /** As it was when the picture was made of it: the user may have changed it since. */
  page: PageRef;
  key: string;
  rect: Rect;
  /** Of the page as the picture shows it. */
  rotation: number;
}

const editOf = ({ objectEdits }: PageRef, key: string) => objectEdits.find(({ id }) => id === key) ?? blankEdit(key);

/** Hides an object of a page and adds a picture where it is by then, as one step of undo; false when it is gone. */
export function replaceWithImage(
  app: AppWindow,
  { page: before, key, rect, rotation }: ReplacedObject,
  picture: Pick<Picture, 'format' | 'bytes'>,
): boolean {
  const page = app.get(documentState).pages.find(({ id }) => id === before.id);
  if (!page || page.sourceId !== before.sourceId || page.pageIndex !== before.pageIndex) return false;
  const [old, edit] = [editOf(before, key), editOf(page, key)];
  if (edit.deleted || !mayModify(app, t('Modifier un objet'))) return false;
  const moved = editedBBox(rect, {
    ...blankEdit(key),
    offset: [edit.offset[0] - old.offset[0], edit.offset[1] - old.offset[1]],
    scale: (edit.scale ?? 1) / (old.scale ?? 1),
  });
  const object = imageObject(picture, moved, rotation);
  app.doc.update(pages => addObject(setObjectEdit(pages, page.id, { ...edit, deleted: true }), page.id, object));
  selectObjects(app, page.id, [object.id]);
  return true;
}
