import type { NumberFormat } from '../formats/fieldFormats';
import { namesIn, tryParse } from './formula';

export type Operation = 'sum' | 'product' | 'average' | 'min' | 'max';

/** How the value of a field follows from others, which go by their full names. A group's name means all fields below it. */
export type FieldCalculation = { kind: Operation; fields: readonly string[] } | { kind: 'formula'; expression: string };

export interface CalculatedField {
  name: string;
  calculation: FieldCalculation;
  format?: NumberFormat;
}

export interface FormCalculations {
  fields: readonly CalculatedField[];
  /** Those that readers calculate, in their order. */
  order: readonly string[];
  /** They are calculated by scripts that we don't understand. */
  unknown: readonly string[];
}

/** The names that it reads. */
export function dependencies(calculation: FieldCalculation): readonly string[] {
  if (calculation.kind !== 'formula') return calculation.fields;
  const tree = tryParse(calculation.expression);
  return tree ? [...namesIn(tree)] : [];
}
