import { parseNumber } from '../formats/parseNumber';
import { answerAt } from '../formValue';
import type { FileForm } from '../formWidget';
import { prepareCalculation } from './recalculate';

/** Some programs write results as they show them, rounded to hundredths. */
const ROUNDED = 0.0051;

const amountIn = (answer: unknown) => (answer ? parseNumber(String(answer)) : 0);
const isSame = (sum: unknown, written: unknown) => Math.abs(amountIn(sum) - amountIn(written)) < ROUNDED;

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
    if (sum !== undefined && !isSame(sum, field.value)) fields.set(name, { ...field, value: sum });
  }
  const isOutdated = [...fields].some(([name, field]) => field !== form.fields.get(name));
  return { form: isOutdated ? { ...form, fields } : form, isOutdated };
}
