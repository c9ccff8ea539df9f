// Loaded with the first form: no start should have to load what calculates.
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import { type Calculation, prepareCalculation } from '../../../core/forms/calculation/recalculate';
import type { DocumentForm } from '../../../core/forms/documentForm';
import { answerAt, type FormValues } from '../../../core/forms/formValue';
import type { AppWindow } from '../../window/appWindow';
import { type DocumentSnapshot, documentState } from '../document/document';
import { loadFormSettings } from './formSettings';
import { documentForm, formOn, forms } from './forms';

/** Until the form or the order that the user chose is another one. */
const prepared = new WeakMap<DocumentForm, { order: readonly string[]; calculate: Calculation }>();

function calculationOf(form: DocumentForm, order = form.order): Calculation {
  const known = prepared.get(form);
  if (known?.order === order) return known.calculate;
  const calculate = prepareCalculation(form.calculated, form.fields, order);
  prepared.set(form, { order, calculate });
  return calculate;
}

/** The sums that are no longer right. */
export const outdatedSums = ({ formValues, calculationOrder }: DocumentExtras, form: DocumentForm) =>
  calculationOf(form, calculationOrder)(name => answerAt(formValues, name) ?? answerAt(form.values, name));

/** With the sums that follow from them. These win over what was typed into a calculated field. */
export function withAnswers(extras: DocumentExtras, answers: FormValues, form: DocumentForm): DocumentExtras {
  const answered = { ...extras, formValues: { ...extras.formValues, ...answers } };
  if (!form.calculated.length || !loadFormSettings().autoCalculate) return answered;
  return { ...answered, formValues: { ...answered.formValues, ...outdatedSums(answered, form) } };
}

/** The calculations that the user has made or changed. */
const calculationsIn = (pages: Pages) =>
  JSON.stringify(
    pages.flatMap(({ fields }) =>
      fields.flatMap(({ name, deleted, calculation, read }) =>
        deleted || JSON.stringify(calculation) === JSON.stringify(read?.calculation) ? [] : [[name, calculation]],
      ),
    ),
  );

/** A sum that is new, or another one, is worked out with the change that makes it, whatever the settings say. */
export function withNewSums(app: AppWindow, { pages, extras }: DocumentSnapshot): DocumentSnapshot {
  const { sources, pages: before } = app.get(documentState);
  if (calculationsIn(pages) === calculationsIn(before)) return { pages, extras };
  const form = formOn(app.get(forms), sources, pages);
  const sums = outdatedSums(extras, form);
  return {
    pages,
    extras: Object.keys(sums).length ? { ...extras, formValues: { ...extras.formValues, ...sums } } : extras,
  };
}

/** Answers join the document with the sums that follow from them, as one step. */
export const setAnswers = (app: AppWindow, answers: FormValues) =>
  app.doc.updateExtras(extras => withAnswers(extras, answers, app.get(documentForm)));
