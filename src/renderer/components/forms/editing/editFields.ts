// What can be done with the fields that are selected on a page. Each function is one step of undo.

import { FIELD_KIND_LABELS, type FieldKind } from '../../../../core/forms/fieldKinds';
import { invertMatrix, moveRect, type Point, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { readingMatrix } from '../../../../core/geometry/viewGeometry';
import { ARRANGE_LABELS, type ArrangeOperation } from '../../../../core/placed/arrangeLabels';
import { arrangeRects, centerOnPage } from '../../../../core/placed/arrangeRects';
import { moveWithin } from '../../../../core/placed/placeOnSheet';
import { resizeRect } from '../../../../core/placed/resizeRect';
import { t } from '../../../i18n';
import { putFields, removeFields } from '../../../state/forms/fieldEditing';
import { readForms } from '../../../state/forms/forms';
import { setStatus } from '../../../state/frame/status';
import { chooseTool, toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import { formPage, pageInWork, selectedFields, selectFields } from './selectedFields';

type Selected = NonNullable<ReturnType<typeof selectedFields>>;

/** In points. */
export const LEAST_SIDE = 8;

/** By their ids. Those that stay where they are make no step. */
export function placeFields(app: AppWindow, { page, fields }: Selected, rectOf: (id: string) => Rect | undefined) {
  const placed = fields.map(field => {
    const rect = rectOf(field.id);
    return rect?.some((value, at) => value !== field.rect[at]) ? { ...field, rect } : field;
  });
  return placed.every((field, at) => field === fields[at]) || putFields(app, new Map([[page.id, placed]]));
}

/** `place` gets the rectangles in the order in which the fields were chosen, as they are seen on a turned page. */
function placeAsSeen(app: AppWindow, selected: Selected, place: (rects: readonly Rect[], view: Rect) => Rect[]) {
  const { page, fields } = selected;
  const toSeen = readingMatrix(page.rotation);
  const toPage = invertMatrix(toSeen);
  const seen = (rect: Rect) => transformRect(toSeen, rect);
  const rects = place(
    fields.map(({ rect }) => seen(rect)),
    seen(page.sheet.size.view),
  );
  const placed = new Map(fields.map(({ id }, at) => [id, transformRect(toPage, rects[at] as Rect)]));
  return placeFields(app, selected, id => placed.get(id));
}

/** After the first one. */
export function arrangeSelected(app: AppWindow, operation: ArrangeOperation) {
  const selected = selectedFields(app);
  if (!selected || selected.fields.length < 2)
    return setStatus(app, t('Sélectionnez au moins deux champs : Ctrl + clic sur chacun (outil Modifier les champs).'));
  const { length } = selected.fields;
  if (operation.startsWith('distribute') && length < 3)
    return setStatus(app, t('Répartir demande au moins trois champs.'));
  if (placeAsSeen(app, selected, rects => arrangeRects(rects, operation)))
    setStatus(app, t('{x} : {length} champs.', { x: t(ARRANGE_LABELS[operation]), length }));
}

export type Centring = 'horizontal' | 'vertical' | 'both';

const CENTRED = {
  horizontal: t('centré(s) horizontalement sur la page'),
  vertical: t('centré(s) verticalement sur la page'),
  both: t('centré(s) sur la page'),
};

/** All together. */
export function centerSelected(app: AppWindow, direction: Centring) {
  const selected = selectedFields(app);
  if (!selected) return setStatus(app, t('Sélectionnez un ou plusieurs champs (outil Modifier les champs).'));
  const axis = direction === 'both' ? undefined : direction;
  if (placeAsSeen(app, selected, (rects, view) => centerOnPage(rects, view, axis)))
    setStatus(app, t('{length} champ(s) {how}.', { length: selected.fields.length, how: CENTRED[direction] }));
}

/** All that are selected, or those with these ids, by so many points of page space. */
export function nudgeFields(app: AppWindow, pageId: string, move: Point, ids: readonly string[]) {
  const page = formPage(app, ({ id }) => id === pageId);
  const fields = page?.fields.filter(({ id }) => ids.includes(id)) ?? [];
  if (!page || !fields.length) return;
  const rects = fields.map(({ rect }) => rect);
  const by = moveWithin(move, rects, page.sheet.size.view);
  const placed = new Map(fields.map(({ id, rect }) => [id, moveRect(rect, by)]));
  placeFields(app, { page, fields }, id => placed.get(id));
}

/** As seen, their upper left corners stay. */
export function growFields(app: AppWindow, pageId: string, by: Point, ids: readonly string[]) {
  const page = formPage(app, ({ id }) => id === pageId);
  const fields = page?.fields.filter(({ id }) => ids.includes(id)) ?? [];
  if (!page || !fields.length) return;
  const placed = new Map(fields.map(({ id, rect }) => [id, resizeRect(rect, by, page.rotation, LEAST_SIDE)]));
  placeFields(app, { page, fields }, id => placed.get(id));
}

export function removeSelected(app: AppWindow) {
  const selected = selectedFields(app);
  return !!selected && removeFields(app, new Map([[selected.page.id, selected.fields]]));
}

/** Selects the fields of one page, or else of the one in view; only those of one kind, if it is given. */
export async function selectPageFields(app: AppWindow, kind?: FieldKind, pageId?: string) {
  await readForms(app);
  const page = pageInWork(app, pageId);
  if (!page) return;
  const { number: x } = page;
  const fields = page.fields.filter(field => !kind || field.kind === kind);
  const what = kind ? t(FIELD_KIND_LABELS[kind]) : t('tous les types');
  if (!fields.length)
    return setStatus(
      app,
      kind
        ? t('Aucun champ de ce type ({what}) sur la page {x}.', { what, x })
        : t('Aucun champ sur la page {x}.', { x }),
    );
  chooseTool(app, 'fieldEdit');
  if (app.get(toolSettings).tool !== 'fieldEdit') return;
  selectFields(app, page.id, fields);
  setStatus(app, t('{length} champ(s) sélectionné(s) sur la page {x} ({what}).', { length: fields.length, x, what }));
}

/** Selects the fields like the first one that is selected, or all. */
export const selectAlike = (app: AppWindow, isSameKind: boolean) =>
  selectPageFields(app, isSameKind ? selectedFields(app)?.fields[0]?.kind : undefined);
