import type { ChosenCalculation } from './fieldCalculation';
import { formulaError } from './formula';

/** Whether it can be worked out, and so be saved. */
export function calculationValid(calculation: ChosenCalculation | null | undefined): boolean {
  if (!calculation) return true;
  return calculation.kind === 'formula' ? !formulaError(calculation.expression) : calculation.fields.length > 0;
}
