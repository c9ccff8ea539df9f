// Loaded with the first form: no start should have to load what calculates.
import type { DocumentExtras } from '../../core/document/extras';
import { recalculate } from '../../core/forms/calculation/recalculate';
import type { DocumentForm } from '../../core/forms/documentForm';
import type { FormValues } from '../../core/forms/formValue';
import type { AppWindow } from '../window/appWindow';
import { loadFormSettings } from './formSettings';
import { documentForm } from './forms';

/** With the sums that follow from them. */
export function withAnswers(
  extras: DocumentExtras,
  answers: FormValues,
  { calculated, values, order }: DocumentForm,
): DocumentExtras {
  const formValues = { ...extras.formValues, ...answers };
  const sums = loadFormSettings().autoCalculate
    ? recalculate(calculated, { ...values, ...formValues }, extras.calculationOrder ?? order)
    : {};
  return { ...extras, formValues: { ...formValues, ...sums } };
}

/** Answers join the document with the sums that follow from them, as one step. */
export const setAnswers = (app: AppWindow, answers: FormValues) =>
  app.doc.updateExtras(extras => withAnswers(extras, answers, app.get(documentForm)));
