// Loaded with the first form: no start should have to load what calculates.
import { recalculate } from '../../core/forms/calculation/recalculate';
import type { FormValues } from '../../core/forms/formValue';
import type { AppWindow } from '../window/appWindow';
import { loadFormSettings } from './formSettings';
import { documentForm } from './forms';

/** Answers join the document with the sums that follow from them, as one step. */
export function setAnswers(app: AppWindow, answers: FormValues) {
  const { calculated, values, order } = app.get(documentForm);
  app.doc.updateExtras(extras => {
    const formValues = { ...extras.formValues, ...answers };
    const sums = loadFormSettings().autoCalculate
      ? recalculate(calculated, { ...values, ...formValues }, extras.calculationOrder ?? order)
      : {};
    return { ...extras, formValues: { ...formValues, ...sums } };
  });
}
