// What is done with the fields of a form themselves: they are drawn, moved, changed, put in order.

import { removeField, upsertField } from '../../../core/document/pageEdits';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { pageFields } from '../../../core/forms/fields/fieldFromWidget';
import type { FormField } from '../../../core/forms/fields/formField';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { mayModify } from '../document/protection';
import { selectPlaced } from '../selection';
import { formWidgets } from './changedWidgets';

export const fieldEditing = defineSlice({
  /** Its properties are open. One that is new joins its page when they are applied. */
  dialog: null as { pageId: string; field: FormField; isNew?: true } | null,
  /**
   * The tab order is being told by clicks: for each order of a page that came of one, the ids of those clicked so far. So
   * an undo takes back a click.
   */
  picked: null as ReadonlyMap<readonly string[], readonly string[]> | null,
});

/** Of a page, in the order in which one passes from one to the next. */
export const fieldsOn = derive(
  ({ get }) => [get(formWidgets)],
  widgetsOf => (page: PageRef) => pageFields(widgetsOf(page) ?? []),
);

export const mayEditFields = (app: AppWindow) => mayModify(app, t('Modifier les champs'));

/** By page id. */
export type FieldsByPage = ReadonlyMap<string, readonly FormField[]>;

const change = (pages: Pages, fields: FieldsByPage, edit: typeof upsertField) =>
  [...fields].reduce((before, [pageId, own]) => own.reduce((now, field) => edit(now, pageId, field), before), pages);

/** New ones join their pages, the others take the place of what they were: one step of undo. */
export function putFields(app: AppWindow, fields: FieldsByPage) {
  if (!mayEditFields(app)) return false;
  app.doc.update(pages => change(pages, fields, upsertField));
  const [last] = [...fields].slice(-1);
  if (last) {
    const [pageId, own] = last;
    selectPlaced(
      app,
      'fields',
      pageId,
      own.map(({ id }) => id),
    );
  }
  return true;
}

/** Those of the file go at the next save. */
export function removeFields(app: AppWindow, fields: FieldsByPage) {
  if (!mayEditFields(app)) return false;
  app.doc.update(pages =>
    change(pages, fields, (now, pageId, field) =>
      field.origin ? upsertField(now, pageId, { ...field, deleted: true }) : removeField(now, pageId, field.id),
    ),
  );
  selectPlaced(app, 'fields', '', []);
  return true;
}
