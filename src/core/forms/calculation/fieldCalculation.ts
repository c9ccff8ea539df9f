import type { NumberFormat } from '../formats/fieldFormats';

/** How the value of a field follows from others, which go by their full names. A group's name means all fields below it. */
export type FieldCalculation =
  | { kind: 'sum' | 'product' | 'average' | 'min' | 'max'; fields: readonly string[] }
  | { kind: 'formula'; expression: string };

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
