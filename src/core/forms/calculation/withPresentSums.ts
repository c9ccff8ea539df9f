import { answerAt } from '../formValue';
import type { FileForm } from '../formWidget';
import { prepareCalculation } from './recalculate';

/**
 * The form with the sums that follow from its answers: many programs fill forms in and calculate nothing. Those of an
 * author's own script stay, and so does what is empty.
 */
export function withPresentSums(form: FileForm): { form: FileForm; isOutdated: boolean } {
  const chosen = form.calculations.fields.filter(({ calculation }) => calculation.kind !== 'script');
  const calculate = prepareCalculation(chosen, form.fields, form.calculations.order);
  const sums = calculate(name => form.fields.get(name)?.value);
  const fields = new Map(form.fields);
  for (const [name, field] of form.fields) {
    const sum = answerAt(sums, name);
    if (sum !== undefined && Number(sum) !== Number(field.value)) fields.set(name, { ...field, value: sum });
  }
  const isOutdated = [...fields].some(([name, field]) => field !== form.fields.get(name));
  return { form: isOutdated ? { ...form, fields } : form, isOutdated };
}
