import type { DocumentForm } from '../documentForm';
import type { FieldKinds, FormValues } from '../formValue';
import { answerForOthers, type FieldFacts } from '../formWidget';

/** Passwords are only typed: they are neither stored nor handed on. */
const isCollected = ({ kind, password }: FieldFacts) => kind !== undefined && !password;

/** As other programs know them: a box that is ticked by its own value, which need not be "Yes". */
export const withBoxValues = (values: FormValues, fields: DocumentForm['fields']): FormValues =>
  Object.fromEntries(
    Object.entries(values).map(([name, value]) => [
      name,
      (value === true && fields.get(name)?.options[0]?.value) || value,
    ]),
  );

/** The answers of a form, with their kinds. `changed` are those that the user has given since it was opened. */
export function collectFormFields(
  { fields }: Pick<DocumentForm, 'fields'>,
  changed: FormValues = {},
): { values: FormValues; kinds: FieldKinds } {
  const collected = [...fields.values()].filter(isCollected);
  const present = ({ name, value }: FieldFacts) => (Object.hasOwn(changed, name) ? changed[name] : value);
  return {
    values: Object.fromEntries(collected.map(field => [field.name, answerForOthers(field, present(field) ?? '')])),
    kinds: Object.fromEntries(collected.map(({ name, kind }) => [name, kind ?? 'text'])),
  };
}
