import { placeAtSameEdges, placeOnSheet, type TurnedPage } from '../../placed/placeOnSheet';
import { type FieldsByPage, joining } from './changeFields';
import { freeName } from './fieldNames';
import { type FormField, newFieldId } from './formField';
import { turnFor } from './newField';

/** A page that can bear fields. */
export interface PageOfForm {
  id: string;
  fields: readonly FormField[];
  sheet: TurnedPage;
}

/** What a field needs to be on another page: upright there too. */
export function onSheet(field: FormField, from: TurnedPage, to: TurnedPage, place = placeOnSheet): FormField {
  const { turn, ...rest } = field;
  const { rect, rotation } = place({ rect: field.rect, rotation: turn ?? 0 }, from, to);
  return { ...rest, rect, ...turnFor(rotation) };
}

/** A new field that is the same otherwise. */
export const copyOf = ({ origin, read, deleted, ...field }: FormField): FormField => ({ ...field, id: newFieldId() });

/**
 * A field on all pages, with one answer. It joins others of its name and kind; beside other ones they all get a name
 * that is free. `takenBeside` tells the names that these fields leave.
 */
export function copiesOnPages(
  model: FormField,
  pageId: string,
  present: readonly PageOfForm[],
  takenBeside: (own: FieldsByPage) => Iterable<string>,
): FieldsByPage {
  // The model itself may be new.
  const pages = present.map(page =>
    page.id === pageId && page.fields.every(({ id }) => id !== model.id)
      ? { ...page, fields: [...page.fields, model] }
      : page,
  );
  const from = pages.find(({ id }) => id === pageId)?.sheet;
  if (!from) return new Map();
  const isModel = (page: PageOfForm, field: FormField) => page.id === pageId && field.id === model.id;
  const isOwn = (page: PageOfForm, field: FormField) =>
    isModel(page, field) || (field.name === model.name && !!field.sameAs);
  const own = new Map(pages.map(page => [page.id, page.fields.filter(field => isOwn(page, field))]));
  const others = pages.flatMap(page => page.fields.filter(field => field.name === model.name && !isOwn(page, field)));
  const [other] = others;
  const joins = other && others.every(({ kind }) => kind === model.kind);
  const name = joins ? model.name : freeName(model.name, takenBeside(own));
  const shared = joining({ ...model, name, sameAs: true }, joins ? other : undefined);
  return new Map(
    pages.map(page => {
      const present = own.get(page.id) ?? [];
      const renamed = present.map(field => (isModel(page, field) ? shared : { ...field, name }));
      return [page.id, present.length ? renamed : [onSheet(copyOf(shared), from, page.sheet, placeAtSameEdges)]];
    }),
  );
}
