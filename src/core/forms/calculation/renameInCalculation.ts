import type { FieldCalculation } from './fieldCalculation';
import { type NameNow, renameInFormula } from './formula';

/** Once fields are called something else. */
export const renameInCalculation = <Calculation extends FieldCalculation>(
  calculation: Calculation,
  nameNow: NameNow,
): Calculation =>
  JSON.parse(JSON.stringify(calculation), (key, value) => {
    if (key === 'expression') return renameInFormula(value, nameNow);
    if (key === 'fields') return value.map((name: string) => nameNow(name) ?? name);
    return key === 'field' ? (nameNow(value) ?? value) : value;
  });
