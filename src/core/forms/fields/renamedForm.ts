import { renameInCalculation } from '../calculation/renameInCalculation';
import type { PlacedForm } from '../documentForm';
import type { FormWidget } from '../formWidget';

/** A field of which all places have got the same name is called so, also where sums name it. By the ids of the widgets. */
export function renamedForm(placed: PlacedForm, names: ReadonlyMap<string, string>): PlacedForm {
  const { form, pages, left } = placed;
  const shown = [...pages].flatMap(page => form.widgets.get(page) ?? []);
  const moving = new Map<string, string | null>();
  for (const { id, name } of shown) {
    const now = names.get(id) ?? null;
    const isDeleted = now === null && left?.has(id);
    if (!isDeleted) moving.set(name, (moving.get(name) ?? now) === now ? now : null);
  }
  const nameNow = (name: string) => {
    const now = moving.get(name);
    // It joins the field that has this name.
    return now && !form.fields.has(now) ? now : undefined;
  };
  const renamed = <Named extends { name: string }>(item: Named): Named => {
    const name = nameNow(item.name);
    return name === undefined ? item : { ...item, name };
  };
  const { fields, order, unknown } = form.calculations;
  const moved = new Set(shown.flatMap(({ id, name }) => (names.has(id) && nameNow(name) ? id : [])));
  return {
    pages,
    left: new Set([...(left ?? [])].filter(id => !moved.has(id))),
    form: {
      fields: new Map(Array.from(form.fields.values(), field => [nameNow(field.name) ?? field.name, renamed(field)])),
      widgets: new Map(Array.from(form.widgets, ([page, widgets]) => [page, widgets.map(renamed<FormWidget>)])),
      calculations: {
        fields: fields.map(field => ({
          ...renamed(field),
          calculation: renameInCalculation(field.calculation, nameNow),
        })),
        order: order.map(name => nameNow(name) ?? name),
        unknown: unknown.map(renamed),
      },
    },
  };
}
