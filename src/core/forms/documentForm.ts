import type { CalculatedField, UnknownCalculation } from './calculation/fieldCalculation';
import type { FieldKinds, FormValues } from './formValue';
import type { FieldFacts, FileForm } from './formWidget';

/** What the present pages of a document hold of the forms of its files. */
export interface DocumentForm {
  fields: ReadonlyMap<string, FieldFacts>;
  /** As the files have them. */
  values: FormValues;
  kinds: FieldKinds;
  calculated: readonly CalculatedField[];
  order: readonly string[];
  /** Their sums can't be worked out here. */
  unknown: readonly UnknownCalculation[];
}

export interface PlacedForm {
  form: FileForm;
  /** Of its pages, from 0. */
  pages: ReadonlySet<number>;
}

/**
 * Of several fields of one name, the first file's counts. One that is on no page at all belongs to its document, and one
 * whose pages are gone doesn't.
 */
export function joinForms(placed: readonly PlacedForm[]): DocumentForm {
  const fields = new Map<string, FieldFacts>();
  const calculated = new Map<string, CalculatedField>();
  for (const { form, pages } of placed) {
    const gone = new Set<string>();
    for (const [pageIndex, widgets] of form.widgets) {
      if (!pages.has(pageIndex)) for (const { name } of widgets) gone.add(name);
    }
    for (const pageIndex of pages) for (const { name } of form.widgets.get(pageIndex) ?? []) gone.delete(name);
    for (const [name, field] of form.fields) if (!gone.has(name) && !fields.has(name)) fields.set(name, field);
    for (const field of form.calculations.fields) {
      // Ticks and lists of several choices can't hold what comes out.
      const canHold = ['text', 'choice'].includes(fields.get(field.name)?.kind ?? '');
      if (canHold && !gone.has(field.name)) calculated.set(field.name, field);
    }
  }
  const answered = [...fields.values()].filter(({ kind }) => kind);
  return {
    fields,
    values: Object.fromEntries(answered.map(({ name, value }) => [name, value])),
    kinds: Object.fromEntries(answered.flatMap(({ name, kind }) => (kind ? [[name, kind]] : []))),
    calculated: [...calculated.values()],
    order: placed.flatMap(({ form }) => form.calculations.order),
    unknown: placed.flatMap(({ form }) => form.calculations.unknown).filter(({ name }) => fields.has(name)),
  };
}
