/*
 * Carries new field names into a calculation and gives back a copy, leaving the one passed in as
 * it was. A formula is rewritten as text by `renameInFormula`, a script is walked step by step,
 * and the other kinds only have their list of names mapped. Where `nameNow` gives null or
 * undefined, the name stays.
 */
import type { ScriptNode, ScriptStep } from './authorScript';
import type { ChosenCalculation, FieldCalculation } from './fieldCalculation';
import { type NameNow, renameInFormula } from './formula';

export const renameAll = (names: readonly string[], nameNow: NameNow) => names.map(name => nameNow(name) ?? name);

/** The same calculation once fields that it reads are called something else. */
export function renameInCalculation(calculation: ChosenCalculation, nameNow: NameNow): ChosenCalculation;
export function renameInCalculation(calculation: FieldCalculation, nameNow: NameNow): FieldCalculation;
export function renameInCalculation(calculation: FieldCalculation, nameNow: NameNow): FieldCalculation {
  if (calculation.kind === 'formula')
    return { ...calculation, expression: renameInFormula(calculation.expression, nameNow) };
  if (calculation.kind === 'script')
    return { ...calculation, steps: calculation.steps.map(step => renameInStep(step, nameNow)) };
  return { ...calculation, fields: renameAll(calculation.fields, nameNow) };
}

function renameInStep<Part extends ScriptNode | ScriptStep>(part: Part, nameNow: NameNow): Part {
  const inner = (value: unknown): unknown =>
    Array.isArray(value)
      ? value.map(inner)
      : typeof value === 'object' && value !== null
        ? renameInStep(value as ScriptNode, nameNow)
        : value;
  const named = Object.entries(part).map(([key, value]) => {
    // Only the values under `field` and `fields` are names of fields. A text or variable spelled
    // the same passes through `inner` unchanged.
    if (key === 'field') return [key, nameNow(value) ?? value];
    return [key, key === 'fields' ? renameAll(value, nameNow) : inner(value)];
  });
  return Object.fromEntries(named) as Part;
}
