// What is done with the fields of a form themselves: they are drawn, moved, changed, put in order.

import type { PageRef } from '../../../core/document/pageRef';
import { dependencies } from '../../../core/forms/calculation/fieldCalculation';
import { FIELD_KIND_LABELS, type FieldKind } from '../../../core/forms/fieldKinds';
import {
  type FieldsByPage,
  namedAnew,
  withFields,
  withNames,
  withoutFields,
} from '../../../core/forms/fields/changeFields';
import { copiesOnPages } from '../../../core/forms/fields/copiesOnPages';
import { pageFields } from '../../../core/forms/fields/fieldFromWidget';
import type { FormField } from '../../../core/forms/fields/formField';
import { type FormWidget, fieldIdOf } from '../../../core/forms/formWidget';
import { someNames } from '../../../shared/someNames';
import { t } from '../../i18n';
import { sheetIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { derive } from '../../window/slices';
import { documentState, sourceLookup } from '../document/document';
import { mayModify } from '../document/protection';
import { setNotice, setStatus } from '../frame/status';
import { selectPlaced } from '../selection';
import { withNewSums } from './formAnswers';
import { documentForm } from './forms';
import { formWidgets } from './formWidgets';

export { fieldEditing } from './fieldUi';

/** The fields of a list of widgets. They stay the same objects as long as that does. */
const known = new WeakMap<readonly FormWidget[], readonly FormField[]>();
const NONE: readonly FormField[] = [];

function fieldsOf(widgets: readonly FormWidget[]) {
  const fields = known.get(widgets) ?? pageFields(widgets);
  known.set(widgets, fields);
  return fields;
}

/** Of a page, in the order in which one passes from one to the next. */
export const fieldsOn = derive(
  ({ get }) => [get(formWidgets)],
  widgetsOf => (page: PageRef) => {
    const widgets = widgetsOf(page);
    return widgets ? fieldsOf(widgets) : NONE;
  },
);

export const mayEditFields = (app: AppWindow) => mayModify(app, t('Modifier les champs'));

/** What the places of fields are called, but for these. */
function placedNames(app: AppWindow, except: FieldsByPage): ReadonlySet<string> {
  const widgetsOf = app.get(formWidgets);
  return new Set(
    app.get(documentState).pages.flatMap(page => {
      const others = new Set(except.get(page.id)?.map(({ id }) => id));
      const widgets = widgetsOf(page) ?? [];
      return widgets.flatMap(widget => (others.has(fieldIdOf(widget)) ? [] : widget.name));
    }),
  );
}

/**
 * The full names that a new field can't have, or these ones once they are called something else. Radio buttons can join
 * others.
 */
export function takenNames(app: AppWindow, kind: FieldKind, renamed: FieldsByPage = new Map()): readonly string[] {
  const own = new Set([...renamed.values()].flatMap(fields => fields.map(({ name }) => name)));
  const others = own.size ? placedNames(app, renamed) : own;
  return [...app.get(documentForm).fields.values()].flatMap(({ name, type }) =>
    (own.has(name) && !others.has(name)) || (kind === 'radio' && type === 'radio') ? [] : name,
  );
}

/** Answers go with their field when its last place gets another name, or goes. */
function followNames(app: AppWindow, fields: FieldsByPage, nameAfter: (field: FormField) => string | undefined) {
  const names = new Map<string, string | undefined>();
  for (const { id, fields: records } of app.get(documentState).pages) {
    const changed = fields.get(id) ?? [];
    const before = changed.length ? new Map(records.map(record => [record.id, record.name])) : undefined;
    for (const field of changed) {
      const name = before?.get(field.id) ?? field.read?.name;
      const after = nameAfter(field);
      if (name !== undefined && name !== after) names.set(name, after);
    }
  }
  const staying = names.size ? placedNames(app, fields) : new Set<string>();
  return {
    names: new Map([...names].filter(([name]) => !staying.has(name))),
    split: new Map([...names].flatMap(([name, now]) => (staying.has(name) && now !== undefined ? [[name, now]] : []))),
  };
}

function change(app: AppWindow, fields: FieldsByPage) {
  if (!mayEditFields(app)) return false;
  const { names, split } = followNames(app, fields, ({ name }) => name);
  const { pages } = app.get(documentState);
  if (withFields(pages, fields) === pages) return true;
  app.doc.updateBoth(({ pages, extras }) =>
    withNewSums(app, { pages: namedAnew(withFields(pages, fields), names), extras: withNames(extras, names, split) }),
  );
  return true;
}

const select = (app: AppWindow, pageId: string, fields: readonly FormField[]) =>
  selectPlaced(
    app,
    'fields',
    pageId,
    fields.map(({ id }) => id),
  );

/** New ones join their pages, the others take the place of what they were: one step of undo. */
export function putFields(app: AppWindow, fields: FieldsByPage) {
  if (!change(app, fields)) return false;
  select(app, ...([...fields].at(-1) ?? ['', []]));
  return true;
}

/** Fields of the file go at the next save. */
export function removeFields(app: AppWindow, fields: FieldsByPage) {
  const all = [...fields.values()].flat();
  const [first] = all;
  if (!first || !mayEditFields(app)) return false;
  const { names } = followNames(app, fields, () => undefined);
  const sums = app
    .get(documentForm)
    .calculated.filter(
      ({ name, calculation }) => !names.has(name) && dependencies(calculation).some(read => names.has(read)),
    );
  app.doc.updateBoth(({ pages, extras }) => ({
    pages: withoutFields(pages, fields),
    extras: withNames(extras, names),
  }));
  select(app, '', []);
  const done =
    all.length === 1
      ? t('{x} « {name} » supprimé(e).', { x: t(FIELD_KIND_LABELS[first.kind]), name: first.name })
      : t('{length} champ(s) supprimé(s).', { length: all.length });
  if (!sums.length) setStatus(app, done);
  else
    setNotice(
      app,
      `${done} ${t('Des calculs s’en servaient, et comptent désormais 0 à la place : {names}.', {
        names: someNames(sums.map(({ name }) => name)),
      })}`,
    );
  return true;
}

/** As a field with one answer. */
export function copyToAllPages(app: AppWindow, pageId: string, field: FormField) {
  const [sourceOf, onPage] = [app.get(sourceLookup), app.get(fieldsOn)];
  const pages = app.get(documentState).pages.flatMap(page => {
    const sheet = sheetIn(sourceOf(page.sourceId), page);
    return sheet ? { id: page.id, fields: onPage(page), sheet } : [];
  });
  const copies = copiesOnPages(field, pageId, pages, own => takenNames(app, field.kind, own));
  if (!change(app, copies)) return;
  select(app, pageId, [field]);
  const { name } = copies.get(pageId)?.find(({ id }) => id === field.id) ?? field;
  setStatus(
    app,
    t('Champ « {name} » copié sur {x} autre(s) page(s) : même nom, même valeur.', { name, x: pages.length - 1 }),
  );
}
