// What can be done to the page's own images and drawings. Each function is one step of undo, however many it changes.

import type { PageRef } from '../../../core/document/pageRef';
import { type Point, type Rect, unionOf } from '../../../core/geometry/geometry';
import { setObjectEdits, setObjectGroups } from '../../../core/opening/pageEdits';
import { drawingOrder } from '../../../core/pageObjects/drawingOrder';
import { editedBBox, rotateGroup } from '../../../core/pageObjects/editGeometry';
import { blankEdit, type ObjectEdit } from '../../../core/pageObjects/objectEdit';
import type { PageObject } from '../../../core/pageObjects/pageObject';
import { moveWithin } from '../../../core/placed/placeOnSheet';
import { compact } from '../../../shared/compact';
import { t } from '../../i18n';
import { viewOfPage } from '../../state/comments/comments';
import { documentState } from '../../state/document/document';
import { mayModify } from '../../state/document/protection';
import type { AppWindow } from '../../window/appWindow';

/** Objects of one page, as its file has them. */
export interface ChosenObjects {
  pageId: string;
  objects: readonly PageObject[];
}

/** An object with what has been done to it. */
export interface EditedObject {
  bbox: Rect;
  edit: ObjectEdit;
}

export const findPage = (app: AppWindow, pageId: string) =>
  app.get(documentState).pages.find(({ id }) => id === pageId);

export function editsOf({ objectEdits }: Pick<PageRef, 'objectEdits'>) {
  const edits = new Map(objectEdits.map(edit => [edit.id, edit]));
  return ({ key }: PageObject) => edits.get(key) ?? blankEdit(key);
}

/** The objects that are not deleted, as the document has them now: from the lowest to the one on top. */
function presentObjects(app: AppWindow, { pageId, objects }: ChosenObjects): EditedObject[] {
  const page = findPage(app, pageId);
  if (!page) return [];
  const editOf = editsOf(page);
  return drawingOrder(objects, page.objectEdits)
    .map(object => ({ bbox: object.bbox, edit: editOf(object) }))
    .filter(({ edit }) => !edit.deleted);
}

/** What changes nothing, or is refused, makes no step. */
export function storeEdits(app: AppWindow, pageId: string, edits: readonly ObjectEdit[]): boolean {
  const change = (pages: readonly PageRef[]) => setObjectEdits(pages, pageId, edits.map(compact));
  const page = findPage(app, pageId);
  const [changed] = page ? change([page]) : [];
  const isNew = JSON.stringify(changed?.objectEdits) !== JSON.stringify(page?.objectEdits);
  if (!isNew || !mayModify(app, t('Modifier un objet'))) return false;
  app.doc.update(change);
  return true;
}

export const changeObjects = (
  app: AppWindow,
  chosen: ChosenObjects,
  change: (object: EditedObject) => Partial<ObjectEdit>,
) =>
  storeEdits(
    app,
    chosen.pageId,
    presentObjects(app, chosen).map(object => ({ ...object.edit, ...change(object) })),
  );

/** Around all that is present of them. */
export function boxAround(app: AppWindow, chosen: ChosenObjects): Rect | undefined {
  const boxes = presentObjects(app, chosen).map(({ bbox, edit }) => editedBBox(bbox, edit));
  return boxes.length ? boxes.reduce(unionOf) : undefined;
}

/** Gives as much of a move, in page space, as leaves a part of them in sight. */
export function moveLimit(app: AppWindow, chosen: ChosenObjects): (move: Point) => Point {
  const view = viewOfPage(app, chosen.pageId);
  const box = boxAround(app, chosen);
  return move => (view && box ? moveWithin(move, [box], view) : move);
}

export function moveObjects(app: AppWindow, chosen: ChosenObjects, move: Point) {
  const [dx, dy] = moveLimit(app, chosen)(move);
  return changeObjects(app, chosen, ({ edit: { offset } }) => ({ offset: [offset[0] + dx, offset[1] + dy] }));
}

/** Clockwise; several turn as one piece. */
export const turnObjects = (app: AppWindow, chosen: ChosenObjects, degrees: number) =>
  storeEdits(app, chosen.pageId, rotateGroup(presentObjects(app, chosen), degrees));

export const deleteObjects = (app: AppWindow, chosen: ChosenObjects) =>
  changeObjects(app, chosen, () => ({ deleted: true }));

export const restoreObject = (app: AppWindow, pageId: string, object: PageObject) => {
  const page = findPage(app, pageId);
  return !!page && storeEdits(app, pageId, [{ ...editsOf(page)(object), deleted: false }]);
};

/** Where and as the file has them. */
export const resetObjects = (app: AppWindow, chosen: ChosenObjects) =>
  storeEdits(
    app,
    chosen.pageId,
    presentObjects(app, chosen).map(({ edit }) => blankEdit(edit.id)),
  );

/** The objects that are selected and moved together with one. */
export const groupOf = ({ objectGroups = [] }: Pick<PageRef, 'objectGroups'>, key: string) =>
  objectGroups.find(group => group.includes(key)) ?? [key];

/** All that one of the keys belongs to ends; `isOne` makes one group of them. */
export function regroup(app: AppWindow, pageId: string, keys: readonly string[], isOne: boolean) {
  const { objectGroups = [] } = findPage(app, pageId) ?? {};
  const ended = new Set(keys);
  const others = objectGroups.filter(group => !group.some(key => ended.has(key)));
  const groups = isOne && keys.length > 1 ? [...others, keys] : others;
  if (JSON.stringify(groups) === JSON.stringify(objectGroups) || !mayModify(app, t('Modifier un objet'))) return;
  app.doc.update(pages => setObjectGroups(pages, pageId, groups));
}
