import { openPdf } from '../../pdf/openPdf';
import { readForm } from '../file/readForm';
import type { FormValues } from '../formValue';
import { collectFormFields } from './collectFormFields';

/** The answers that a file holds. One that opens only with a password fails with a `PasswordError`. */
export const readFormValues = async (bytes: Uint8Array): Promise<FormValues> =>
  collectFormFields(await readForm(await openPdf(bytes))).values;
