// Fields join their pages, change and go. Each function takes as many as there are, at once.
import { compact } from '../../../shared/compact';
import type { DocumentExtras } from '../../document/extras';
import { changePages, type Pages } from '../../document/pageList';
import type { FormAction } from '../actions/formAction';
import type { NameNow } from '../calculation/formula';
import { renameAll, renameInCalculation } from '../calculation/renameInCalculation';
import { changedFeatures, isSame } from './changedFeatures';
import { COMMON_FEATURES } from './commonFeatures';
import type { FieldFeatures, FormField } from './formField';

/** By page id. */
export type FieldsByPage = ReadonlyMap<string, readonly FormField[]>;

type CommonFeatures = { [Key in (typeof COMMON_FEATURES)[number]]?: FieldFeatures[Key] | undefined };

const commonFeatures = (field: FieldFeatures): CommonFeatures =>
  Object.fromEntries(COMMON_FEATURES.map(feature => [feature, field[feature]]));

/** With what a field of the same name and kind has that the new one is to share. */
export const joining = (field: FormField, other: FieldFeatures | undefined): FormField =>
  other?.kind === field.kind ? compact({ ...field, ...commonFeatures(other) }) : field;

/** What a change says of all places of its field. */
function saidOfField(field: FormField, before: FieldFeatures | undefined): CommonFeatures {
  const isOther = before?.name !== field.name;
  return Object.fromEntries(
    COMMON_FEATURES.flatMap(feature =>
      isOther || !isSame(field[feature], before[feature]) ? [[feature, field[feature]]] : [],
    ),
  );
}

const keyOf = ({ name, kind }: FieldFeatures) => `${kind} ${name}`;

/** New ones join their pages, the others take the place of what they were. */
export function withFields(pages: Pages, changed: FieldsByPage): Pages {
  const said = new Map<string, CommonFeatures>();
  const put = new Map<string, ReadonlyMap<string, FormField>>();
  for (const { id: pageId, fields } of pages) {
    const records = new Map(fields.map(field => [field.id, field]));
    const own = (changed.get(pageId) ?? []).filter(
      field => records.has(field.id) || !field.origin || changedFeatures(field).size > 0,
    );
    if (own.length) put.set(pageId, new Map(own.map(field => [field.id, field])));
    for (const field of own) {
      const features = saidOfField(field, records.get(field.id) ?? field.read);
      if (Object.keys(features).length) said.set(keyOf(field), { ...said.get(keyOf(field)), ...features });
    }
  }
  if (!put.size) return pages;

  return changePages(pages, ({ id, fields }) => {
    const own = put.get(id);
    const records = new Set(fields.map(field => field.id));
    const all = own
      ? [
          ...fields.map(field => own.get(field.id) ?? field),
          ...[...own.values()].filter(field => !records.has(field.id)),
        ]
      : fields;
    const shared = all.map(field => {
      const features = field.deleted ? undefined : said.get(keyOf(field));
      return features && Object.entries(features).some(([key, value]) => !isSame(field[key as keyof FormField], value))
        ? compact({ ...field, ...features })
        : field;
    });
    return shared.some((field, at) => field !== fields[at]) && { fields: shared };
  });
}

/** New fields go at once, those of a file at the next save. */
export const withoutFields = (pages: Pages, removed: FieldsByPage): Pages =>
  changePages(pages, ({ id, fields }) => {
    const going = new Map(removed.get(id)?.map(field => [field.id, field]));
    if (!going.size) return undefined;
    const staying = fields.filter(field => !going.has(field.id));
    const ofFile = [...going.values()].filter(({ origin }) => origin);
    return { fields: [...staying, ...ofFile.map(field => ({ ...field, deleted: true }))] };
  });

/**
 * The answers and sums of fields that have another name now, or none any more. A place that has left its field, which goes
 * on under its own name, takes the answer with it: `split` tells its new name.
 */
export function withNames(
  extras: DocumentExtras,
  names: ReadonlyMap<string, string | undefined>,
  split: ReadonlyMap<string, string> = new Map(),
): DocumentExtras {
  const { formValues, calculationOrder } = extras;
  const isThere = (name: string) => Object.hasOwn(formValues, name);
  if (![...names.keys(), ...split.keys()].some(name => isThere(name) || calculationOrder?.includes(name)))
    return extras;
  return compact({
    ...extras,
    formValues: Object.fromEntries(
      Object.entries(formValues).flatMap(([name, answer]) => {
        const now = names.get(name) ?? split.get(name);
        const stays = names.has(name) ? [] : [[name, answer]];
        return now !== undefined && !isThere(now) ? [...stays, [now, answer]] : stays;
      }),
    ),
    calculationOrder: calculationOrder?.flatMap(name => (names.has(name) ? (names.get(name) ?? []) : name)),
  });
}

/** With what it says of fields that are called something else. What is as in its file stays: there, the build sees to it. */
export function namingAnew<Field extends Partial<FormField>>(field: Field, nameNow: NameNow): Field {
  const { calculation, action, actions, lock, read } = field;
  const inAction = (action: FormAction): FormAction =>
    'fields' in action ? { ...action, fields: renameAll(action.fields, nameNow) } : action;
  const named: Partial<FormField> = {
    ...(calculation && { calculation: renameInCalculation(calculation, nameNow) }),
    ...(action && { action: inAction(action) }),
    ...(actions && { actions: actions.map(one => ({ ...one, action: inAction(one.action) })) }),
    ...(lock && { lock: { ...lock, fields: renameAll(lock.fields, nameNow) } }),
  };
  const differing = Object.entries(named).filter(([key, value]) => {
    const before = field[key as keyof FieldFeatures];
    return !isSame(before, value) && !isSame(before, read?.[key as keyof FieldFeatures]);
  });
  return differing.length ? { ...field, ...Object.fromEntries(differing) } : field;
}

/** Sums, actions and locks go on naming fields that are called something else. */
export function namedAnew(pages: Pages, names: ReadonlyMap<string, string | undefined>): Pages {
  if (![...names.values()].some(Boolean)) return pages;
  return changePages(pages, ({ fields }) => {
    const named = fields.map(field => namingAnew(field, name => names.get(name)));
    return named.some((field, at) => field !== fields[at]) && { fields: named };
  });
}
