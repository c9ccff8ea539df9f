import type { NumberFormat } from '../formats/fieldFormats';
import { fieldsRead, type ScriptStep } from './authorScript';
import { namesIn, tryParse } from './formula';
import type { Operation } from './operations';

/** What a user can choose. Fields go by their full names; a group's name means all fields below it. */
export type ChosenCalculation =
  { kind: Operation; fields: readonly string[] } | { kind: 'formula'; expression: string };

/** How the value of a field follows from others. A script is its author's own, and stays in the file as it is. */
export type FieldCalculation = ChosenCalculation | { kind: 'script'; steps: readonly ScriptStep[] };

export interface CalculatedField {
  name: string;
  calculation: FieldCalculation;
  format?: NumberFormat;
}

/** A field that is calculated by a script which we don't understand. */
export interface UnknownCalculation {
  name: string;
  /** Beginnings of the names that its script may read; empty if these can be any. */
  reads: readonly string[];
}

export interface FormCalculations {
  fields: readonly CalculatedField[];
  /** The fields that readers calculate, in their order. */
  order: readonly string[];
  unknown: readonly UnknownCalculation[];
}

/** The names that it reads. */
export function dependencies(calculation: FieldCalculation): readonly string[] {
  if (calculation.kind === 'script') return fieldsRead(calculation.steps);
  if (calculation.kind !== 'formula') return calculation.fields;
  const tree = tryParse(calculation.expression);
  return tree ? [...namesIn(tree)] : [];
}
