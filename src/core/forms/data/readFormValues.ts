import { openPdf } from '../../pdf/openPdf';
import { readForm } from '../file/readForm';
import type { FormValues } from '../formValue';
import type { FileForm } from '../formWidget';
import { collectFormFields } from './collectFormFields';

/** The answers that a file holds. One that opens only with a password fails with a `PasswordError`. */
export const readFormValues = async (bytes: Uint8Array) => valuesIn(await readForm(await openPdf(bytes)));

/** With this sign before the decimals of its numbers. */
export function valuesIn(form: FileForm, decimalSign = '.'): FormValues {
  const calculated = new Set(form.calculations.fields.map(({ name }) => name));
  const isNumber = (name: string) =>
    calculated.has(name) || /^(?:number|percent)$/.test(form.fields.get(name)?.inputFormat?.kind ?? '');
  return Object.fromEntries(
    Object.entries(collectFormFields(form).values).map(([name, value]) => [
      name,
      isNumber(name) && typeof value === 'string' ? value.replace(/^(-?\d+)\.(?=\d+$)/, `$1${decimalSign}`) : value,
    ]),
  );
}
