// What can be done to the added objects of a page. Each function is one step of undo, however many objects it changes.

import { type AddedObject, translateObject } from '../../../core/addedObjects/addedObject';
import { turnObject } from '../../../core/addedObjects/changePlace';
import { copiedIds, tableOfPart } from '../../../core/addedObjects/textOfPage';
import { changePage } from '../../../core/document/pageList';
import { applyLinear, invertMatrix, type Point, unionOf } from '../../../core/geometry/geometry';
import { displayTransform } from '../../../core/geometry/pageSize';
import type { ArrangeOperation } from '../../../core/placed/arrangeLabels';
import { arrangeRects } from '../../../core/placed/arrangeRects';
import { besideOthers, movesOnto, moveWithin, placeOnSheet } from '../../../core/placed/placeOnSheet';
import { groupBy } from '../../../shared/groupBy';
import { t } from '../../i18n';
import { sheetIn } from '../../pdf/opening/source';
import { objectsUi, selectedObjects, selectObjects } from '../../state/addedObjects';
import { commentClipboard } from '../../state/comments/commentClipboard';
import { binaries, viewOfPage } from '../../state/comments/comments';
import { documentState, sourceLookup } from '../../state/document/document';
import { mayModify } from '../../state/document/protection';
import { setStatus } from '../../state/frame/status';
import { chooseTool, showsSelected } from '../../state/tools';
import { displayPages } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { writeObjects } from './copiedObjects';

/** In points, to the right and down as it is seen: a copy would hide its model. */
const BESIDE = 10;

/** A change that gives the same list, or one that is refused, makes no step. */
export function changeObjects(
  app: AppWindow,
  pageId: string,
  change: (objects: readonly AddedObject[]) => readonly AddedObject[],
): boolean {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const objects = page && change(page.objects);
  if (!objects || objects === page.objects || !mayModify(app, t('Modifier un objet'))) return false;
  app.doc.update(pages => changePage(pages, pageId, () => ({ objects })));
  return true;
}

/** Puts objects on a page, and selects them. */
export function placeObjects(app: AppWindow, pageId: string, added: readonly AddedObject[]): boolean {
  const isPlaced = changeObjects(app, pageId, objects => [...objects, ...added]);
  if (!isPlaced) return false;
  if (!showsSelected(app, 'objects')) chooseTool(app, 'select');
  selectObjects(
    app,
    pageId,
    added.map(({ id }) => id),
  );
  return true;
}

/** Puts these in the place of those with their ids. */
export const replaceObjects = (app: AppWindow, pageId: string, changed: readonly AddedObject[]) =>
  changeObjects(app, pageId, objects => {
    const byId = new Map(changed.map(object => [object.id, object]));
    return objects.some(object => (byId.get(object.id) ?? object) !== object)
      ? objects.map(object => byId.get(object.id) ?? object)
      : objects;
  });

function changeSelected(app: AppWindow, change: (objects: readonly AddedObject[]) => readonly AddedObject[]) {
  const selected = app.get(selectedObjects);
  return !!selected && replaceObjects(app, selected.page.id, change(selected.objects));
}

/** By so many points of page space. */
export const moveSelected = (app: AppWindow, move: Point) =>
  changeSelected(app, objects => {
    const view = viewOfPage(app, app.get(selectedObjects)?.page.id ?? '');
    const rects = objects.map(({ rect }) => rect);
    const [dx, dy] = view ? moveWithin(move, rects, view) : move;
    return dx || dy ? objects.map(object => translateObject(object, dx, dy)) : objects;
  });

/** Tables stay as they are: each cell would turn about its own middle. */
export const turnSelected = (app: AppWindow) =>
  changeSelected(app, objects => objects.map(object => (tableOfPart(object.id) ? object : turnObject(object))));

export const boundsOfAll = (objects: readonly AddedObject[]) => objects.map(({ rect }) => rect).reduce(unionOf);

/** A table is one thing. */
export const thingsAmong = (objects: readonly AddedObject[]) => [
  ...groupBy(objects, ({ id }) => tableOfPart(id) ?? id).values(),
];

/** After the first of them. */
export const arrangeSelected = (app: AppWindow, operation: ArrangeOperation) =>
  changeSelected(app, objects => {
    const things = thingsAmong(objects);
    const before = things.map(boundsOfAll);
    const after = arrangeRects(before, operation);
    return things.flatMap((parts, index) => {
      const [from, to] = [before[index], after[index]];
      if (!from || !to || String(from) === String(to)) return parts;
      const [part] = parts;
      // A table keeps its size, and its upper left corner where the others get another size.
      if (!part || parts.length > 1) return parts.map(part => translateObject(part, to[0] - from[0], to[3] - from[3]));
      return [{ ...part, rect: to }];
    });
  });

/** In front of all others, or behind them. Among themselves they keep their order. */
export function stackSelected(app: AppWindow, place: 'front' | 'back') {
  const selected = app.get(selectedObjects);
  if (!selected) return;
  const chosen = new Set(selected.objects);
  changeObjects(app, selected.page.id, objects => {
    const [moved, others] = [
      objects.filter(object => chosen.has(object)),
      objects.filter(object => !chosen.has(object)),
    ];
    const stacked = place === 'front' ? [...others, ...moved] : [...moved, ...others];
    if (!stacked.every((object, index) => object === objects[index])) return stacked;
    if (place === 'back')
      setStatus(
        app,
        t(
          'Ce que vous ajoutez reste au-dessus du texte de la page. Pour une image derrière lui : Édition › Filigrane.',
        ),
      );
    return objects;
  });
}

export function removeSelected(app: AppWindow): boolean {
  const selected = app.get(selectedObjects);
  if (!selected) return false;
  const chosen = new Set(selected.objects);
  return changeObjects(app, selected.page.id, objects => objects.filter(object => !chosen.has(object)));
}

/** As it is shown. */
function sheetOf(app: AppWindow, pageId: string) {
  const page = app.get(displayPages).find(({ id }) => id === pageId);
  return page && sheetIn(app.get(sourceLookup)(page.sourceId), page);
}

export async function copySelected(app: AppWindow, cuts: boolean) {
  const { page, objects = [] } = app.get(selectedObjects) ?? {};
  const from = page && sheetOf(app, page.id);
  // What may not be removed is not taken either.
  if (!from || !objects.length || (cuts && !removeSelected(app))) return;
  // The file that they come from may be closed before they are pasted.
  for (const object of objects) if (object.kind === 'image') binaries.hold(object.binary);
  const clipboard = { objects, from };
  // What was copied last is pasted, in the other tabs too.
  app.set(commentClipboard, { comments: [] });
  app.set(objectsUi, { clipboard });
  setStatus(app, cuts ? t('Objet coupé : Ctrl+V pour le coller.') : t('Objet copié : Ctrl+V pour le coller.'));
  // If another program holds the clipboard, they can still be pasted here.
  await writeObjects(clipboard).catch(() => {});
}

/** Beside what lies there already, and upright as it was seen. */
export function pasteObjects(app: AppWindow, pageId: string) {
  const { clipboard } = app.get(objectsUi);
  const { pages } = app.get(documentState);
  const index = pages.findIndex(({ id }) => id === pageId);
  const [present, to] = [pages[index]?.objects ?? [], sheetOf(app, pageId)];
  if (!clipboard || !to) return;
  const upright = clipboard.objects.map(object => ({ ...object, ...placeOnSheet(object, clipboard.from, to) }));
  const things = thingsAmong(upright);
  const moves = movesOnto(things.map(boundsOfAll), to.size.view);
  const placed = things.flatMap((parts, at) => parts.map(part => translateObject(part, ...(moves[at] ?? [0, 0]))));
  const rects = placed.map(({ rect }) => rect);
  const step = applyLinear(invertMatrix(displayTransform(to.size, to.rotation, 1)), [BESIDE, BESIDE]);
  const beside = besideOthers(
    rects,
    present.map(({ rect }) => rect),
    step,
  );
  const [dx, dy] = moveWithin(beside, rects, to.size.view);
  const ids = copiedIds(placed);
  const pasted = placed.map((object, at) => ({ ...translateObject(object, dx, dy), id: ids[at] ?? object.id }));
  if (!placeObjects(app, pageId, pasted)) return;
  // The next one lies beside this one.
  app.set(objectsUi, { clipboard: { objects: pasted, from: to } });
  setStatus(app, t('Objet collé page {x}.', { x: index + 1 }));
}
