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
  /** Fields whose sums can't be worked out here. */
  unknown: readonly UnknownCalculation[];
  /** Sums of fields that the user has taken from the form: he may have given them another name. */
  left?: readonly CalculatedField[];
}

export interface PlacedForm {
  form: FileForm;
  /** Of its pages, from 0. */
  pages: ReadonlySet<number>;
  /** The widgets that the user has deleted, or given to another field. */
  left?: ReadonlySet<string>;
}

const NONE: ReadonlySet<string> = new Set();

/**
 * Of several fields of one name, the first file's counts. One that is on no page at all belongs to its document, and one
 * whose pages are gone doesn't.
 */
export function joinForms(placed: readonly PlacedForm[]): DocumentForm {
  const fields = new Map<string, FieldFacts>();
  const calculated: CalculatedField[] = [];
  const unknown: UnknownCalculation[] = [];
  const leftOnes: CalculatedField[] = [];
  for (const { form, pages, left = NONE } of placed) {
    const gone = new Set<string>();
    for (const [pageIndex, widgets] of form.widgets) {
      const isThere = pages.has(pageIndex);
      if (!isThere || left.size) for (const { name, id } of widgets) if (!isThere || left.has(id)) gone.add(name);
    }
    for (const pageIndex of gone.size ? pages : []) {
      for (const { name, id } of form.widgets.get(pageIndex) ?? []) if (!left.has(id)) gone.delete(name);
    }
    for (const [name, field] of form.fields) if (!gone.has(name) && !fields.has(name)) fields.set(name, field);
    const counts = ({ name }: { name: string }) => fields.has(name) && fields.get(name) === form.fields.get(name);
    // Ticks and lists of several choices can't hold what comes out.
    const canHold = ({ name }: { name: string }) => ['text', 'choice'].includes(fields.get(name)?.kind ?? '');
    calculated.push(...form.calculations.fields.filter(field => counts(field) && canHold(field)));
    unknown.push(...form.calculations.unknown.filter(counts));
    if (left.size) leftOnes.push(...form.calculations.fields.filter(({ name }) => gone.has(name)));
  }
  const order = placed.flatMap(({ form }) => form.calculations.order);
  return formWith({ fields, calculated, order, unknown, ...(leftOnes.length && { left: leftOnes }) });
}

export function formWith(form: Omit<DocumentForm, 'values' | 'kinds'>): DocumentForm {
  const answered = [...form.fields.values()].filter(({ kind }) => kind);
  return {
    ...form,
    values: Object.fromEntries(answered.map(({ name, value }) => [name, value])),
    kinds: Object.fromEntries(answered.flatMap(({ name, kind }) => (kind ? [[name, kind]] : []))),
  };
}
