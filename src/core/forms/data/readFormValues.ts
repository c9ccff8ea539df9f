import { openPdf } from '../../pdf/openPdf';
import { readForm } from '../file/readForm';
import type { FormValues } from '../formValue';
import { collectFormFields } from './collectFormFields';

/**
 * The answers that a file holds, with this sign before the decimals of its numbers. One that opens only with a password
 * fails with a `PasswordError`.
 */
export async function readFormValues(bytes: Uint8Array, decimalSign = '.'): Promise<FormValues> {
  const form = await readForm(await openPdf(bytes));
  const isNumber = (name: string) => /^(?:number|percent)$/.test(form.fields.get(name)?.inputFormat?.kind ?? '');
  return Object.fromEntries(
    Object.entries(collectFormFields(form).values).map(([name, value]) => [
      name,
      isNumber(name) && typeof value === 'string' ? value.replace(/^(-?\d+)\.(?=\d+$)/, `$1${decimalSign}`) : value,
    ]),
  );
}
