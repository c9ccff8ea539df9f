import { checkInput } from '../../../../core/forms/formats/checkInput';
import { shownAnswer } from '../../../../core/forms/formats/shownAnswer';
import { typedAnswer } from '../../../../core/forms/formats/typedAnswer';
import { answerAt, type FormValue, type FormValues, isSameAnswer } from '../../../../core/forms/formValue';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { withAnswers } from '../../../state/forms/formAnswers';
import type { TakeAnswer } from '../../../state/forms/formFilling';

/** The value shown for a field: that of its name, else the one that its file has. */
export const currentValue = (values: FormValues, name: string, initial: FormValue): FormValue =>
  answerAt(values, name) ?? initial;

export const takeAnswer: TakeAnswer = ({ widget, text }, extras, form) => {
  const { name, options, inputFormat, maxLen } = widget;
  // Among the answers of a list, one writes what it shows.
  const option = options.find(({ label }) => label === text);
  const checked = option ? { ok: true as const, value: option.value } : checkInput(inputFormat, text, maxLen);
  if (!checked.ok) return { extras, refusal: checked.message };
  const isPresent = (inFile = widget.value) =>
    isSameAnswer(currentValue(extras.formValues, name, inFile), checked.value);
  // The file may have been saved and opened anew since the answer was typed.
  if (isPresent() && isPresent(answerAt(form.values, name))) return { extras };
  return { extras: withAnswers(extras, { [name]: checked.value }, form) };
};

/** What the box of a text holds: while it is being written, and otherwise. */
export function textsOf({ options, inputFormat }: FormWidget, value: FormValue) {
  const answer = typeof value === 'object' ? (value[0] ?? '') : String(value || '');
  const label = options.find(option => option.value === answer)?.label;
  if (label !== undefined) return { typed: label, shown: { text: label, red: false } };
  return { typed: typedAnswer(answer, inputFormat), shown: shownAnswer(answer, inputFormat) };
}
