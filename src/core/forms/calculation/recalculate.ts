import { answerAt, type FormValues } from '../formValue';
import type { CalculatedField } from './fieldCalculation';

/** The new values of those calculated fields whose value changes. */
export function recalculate(fields: readonly CalculatedField[], values: FormValues, _order: readonly string[]) {
  const changes: Record<string, string> = {};
  for (const { name, calculation } of fields) {
    if (calculation.kind !== 'sum') continue;
    const sum = calculation.fields.reduce((sum, field) => sum + (Number(answerAt(values, field)) || 0), 0);
    if (String(sum) !== answerAt(values, name)) changes[name] = String(sum);
  }
  return changes;
}
