import type { DocumentForm } from '../../../../core/forms/documentForm';
import { answerAt, type FormValue, type FormValues, isSameAnswer } from '../../../../core/forms/formValue';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { withAnswers } from '../../../state/formAnswers';
import type { TakeAnswer } from '../../../state/formFilling';

/** The value shown for a field: that of its name, else the one that its file has. */
export const currentValue = (values: FormValues, name: string, initial: FormValue): FormValue =>
  answerAt(values, name) ?? initial;

/** A list's own answers go by what they show. */
const optionShown = ({ options }: FormWidget, text: string) => options.find(({ label }) => label === text);

function readAnswer(widget: FormWidget, text: string): { value: string } | { refusal: string } {
  const option = optionShown(widget, text);
  if (option) return { value: option.value };
  const { maxLen } = widget;
  if (maxLen && text.length > maxLen)
    return { refusal: t('Réponse trop longue : {maxLen} caractères au plus.', { maxLen }) };
  return { value: text };
}

export const takeAnswer: TakeAnswer = ({ widget, text }, extras, form: DocumentForm) => {
  const answer = readAnswer(widget, text);
  if ('refusal' in answer) return { extras, refusal: answer.refusal };
  const stored = answerAt({ ...form.values, ...extras.formValues }, widget.name);
  if (isSameAnswer(stored, answer.value)) return { extras };
  return { extras: withAnswers(extras, { [widget.name]: answer.value }, form) };
};

/** An answer as it is typed. */
export function typedText(widget: FormWidget, value: FormValue): string {
  const text = typeof value === 'string' ? value : (Array.isArray(value) && value[0]) || '';
  return widget.options.find(option => option.value === text)?.label ?? text;
}
