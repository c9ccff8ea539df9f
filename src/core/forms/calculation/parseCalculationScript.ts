// The scripts by which fields are calculated are recognised, and never run.
import { readAuthorScript } from './authorScript';
import type { FieldCalculation } from './fieldCalculation';
import { tryParse } from './formula';

/** Readers note a formula before the code that they make of it. */
const NOTE = /^\s*\/\*\*\s*BVCALC(.*?)EVCALC\s*\*\*\//s;

/** Much longer than any that was typed; a hostile one would break off when it is worked out. */
const LONGEST_FORMULA = 5000;

/** Null for a script that we don't understand. Only the whole counts: a part may tell half of the sum. */
export function parseCalculationScript(script: string): FieldCalculation | null {
  const expression = NOTE.exec(script)?.[1]?.trim();
  if (expression !== undefined && (expression.length > LONGEST_FORMULA || !tryParse(expression))) return null;
  const steps = readAuthorScript(script);
  if (!steps) return null;
  const [step, ...more] = steps;
  const result = step && 'set' in step && !more.length ? step.to : undefined;
  if (expression !== undefined && (result || !step)) return { kind: 'formula', expression };
  return result && 'fields' in result ? result : { kind: 'script', steps };
}

/** Beginnings of the names that a script may read, which may put them together: "line" + 1. Empty for any names. */
export const mayRead = (script: string): string[] =>
  script.includes('getField')
    ? Array.from(script.matchAll(/"([^"\n\r]+)"|'([^'\n\r]+)'/g), ([, a, b]) => a ?? b ?? '')
    : [];
