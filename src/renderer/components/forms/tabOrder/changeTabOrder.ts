import type { DocumentExtras } from '../../../../core/document/extras';
import type { PageRef } from '../../../../core/document/pageRef';
import { fieldIdOf } from '../../../../core/forms/formWidget';
import { addPicked, pickedTabOrder } from '../../../../core/forms/tabOrder';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { fieldEditing, fieldsOn, mayEditFields } from '../../../state/forms/fieldEditing';
import { formWidgets } from '../../../state/forms/formWidgets';
import { panelState } from '../../../state/frame/panels';
import { setStatus } from '../../../state/frame/status';
import { selectPlaced } from '../../../state/selection';
import { chooseTool, toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';

type TabOrder = NonNullable<DocumentExtras['fieldTabOrder']> | null;

/** The buttons of files, which no list shows, keep their places among the fields. */
const idsOn = (app: AppWindow, page: PageRef) => (app.get(formWidgets)(page) ?? []).map(fieldIdOf);

/** Of each page that has fields, whatever rule it came from. */
const presentOrders = (app: AppWindow): Record<string, readonly string[]> =>
  Object.fromEntries(
    app
      .get(documentState)
      .pages.map(page => [page.id, idsOn(app, page)] as const)
      .filter(([, ids]) => ids.length),
  );

export function setFieldTabOrder(app: AppWindow, fieldTabOrder: TabOrder) {
  if (!mayEditFields(app)) return;
  const before = app.get(documentState).extras.fieldTabOrder ?? null;
  const isRule = before === 'rows' || before === 'columns';
  if (before !== fieldTabOrder)
    app.doc.updateExtras(extras => ({
      ...extras,
      fieldTabOrder,
      // The file may have a rule of its own, which ends with this choice.
      ...(fieldTabOrder === 'manual' &&
        !isRule && { manualTabOrder: { ...presentOrders(app), ...extras.manualTabOrder } }),
    }));
  if (fieldTabOrder === 'manual') app.set(panelState, { open: 'fields' });
  setStatus(
    app,
    fieldTabOrder
      ? t('Ordre de tabulation choisi : il sera écrit à l’enregistrement.')
      : t('Ordre de tabulation du fichier gardé.'),
  );
}

/** Pages that have no such order yet keep the one that they have. */
const setPageOrder = (app: AppWindow, pageId: string, ids: readonly string[]) =>
  app.doc.updateExtras(extras => ({
    ...extras,
    fieldTabOrder: 'manual',
    manualTabOrder: {
      ...(extras.fieldTabOrder !== 'manual' && presentOrders(app)),
      ...extras.manualTabOrder,
      [pageId]: ids,
    },
  }));

/** Moves a field one place up or down among those of its page. */
export function moveField(app: AppWindow, pageId: string, id: string, by: 1 | -1) {
  const page = app.get(documentState).pages.find(page => page.id === pageId);
  if (!page || !mayEditFields(app)) return;
  const listed = app
    .get(fieldsOn)(page)
    .map(field => field.id);
  const neighbour = listed[listed.indexOf(id) + by];
  if (!neighbour) return;
  const others = idsOn(app, page).filter(other => other !== id);
  setPageOrder(app, pageId, others.toSpliced(others.indexOf(neighbour) + (by > 0 ? 1 : 0), 0, id));
  setStatus(app, t('Ordre de tabulation champ par champ : il sera écrit à l’enregistrement.'));
}

/** Whoever was at it begins anew. */
export function startTabPicking(app: AppWindow) {
  if (!app.get(documentState).pages.length || !mayEditFields(app)) return;
  chooseTool(app, 'fieldEdit');
  if (app.get(toolSettings).tool !== 'fieldEdit') return;
  selectPlaced(app, 'fields', '', []);
  app.set(fieldEditing, { picked: new Map() });
  setStatus(
    app,
    t('Ordre de tabulation : cliquez les champs dans l’ordre voulu (leur numéro s’affiche) ; Échap pour terminer.'),
  );
}

const NONE: readonly string[] = [];

/** The ids of the fields that were clicked on a page, in their order. */
export const pickedOn = derive(
  ({ get }) => [get(fieldEditing).picked, get(documentState).extras.manualTabOrder],
  (picked, orders) => (pageId: string) => picked?.get(orders?.[pageId] ?? NONE) ?? NONE,
);

export function pickTab(app: AppWindow, pageId: string, id: string) {
  const { picked } = app.get(fieldEditing);
  const page = app.get(documentState).pages.find(page => page.id === pageId);
  const field =
    page &&
    app
      .get(fieldsOn)(page)
      .find(field => field.id === id);
  if (!picked || !field || !mayEditFields(app)) return;
  const clicked = addPicked(app.get(pickedOn)(pageId), id);
  const order = pickedTabOrder(idsOn(app, page), clicked);
  app.set(fieldEditing, { picked: new Map([...picked, [order, clicked]]) });
  setPageOrder(app, pageId, order);
  setStatus(
    app,
    t('« {name} » : n° {n} dans l’ordre de tabulation. Cliquez le champ suivant, ou Échap pour terminer.', {
      name: field.name,
      n: clicked.length,
    }),
  );
}
