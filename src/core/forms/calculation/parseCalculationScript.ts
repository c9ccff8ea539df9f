// The scripts by which fields are calculated are recognised, and never run.
import { readAuthorScript, type ScriptNode } from './authorScript';
import type { FieldCalculation } from './fieldCalculation';
import { type FormulaNode, tryParse } from './formula';

/** Readers note a formula before the code that they make of it. */
const NOTE = /^\s*\/\*\*\s*BVCALC(.*?)EVCALC\s*\*\*\//s;

/** Much longer than any that was typed; a hostile one would break off when it is worked out. */
const LONGEST_FORMULA = 5000;

/** Null for a script that we don't understand. Only the whole counts: a part may tell half of the sum. */
export function parseCalculationScript(script: string): FieldCalculation | null {
  const expression = NOTE.exec(script)?.[1]?.trim();
  const tree = expression && expression.length <= LONGEST_FORMULA ? tryParse(expression) : null;
  if (expression !== undefined && !tree) return null;
  const steps = readAuthorScript(script);
  if (!steps) return null;
  const [step, ...more] = steps;
  const result = step && 'set' in step && !more.length ? step.to : undefined;
  if (expression && tree && (!step || (result && isSameSum(result, tree)))) return { kind: 'formula', expression };
  return result && 'fields' in result ? result : { kind: 'script', steps };
}

/** Other readers only run the code. A note that says something else would have us show another amount than they do. */
function isSameSum(code: ScriptNode, noted: FormulaNode): boolean {
  const [inner] = 'call' in code && ['AFMakeNumber', 'Number'].includes(code.call) ? code.with : [];
  if (inner) return isSameSum(inner, noted);
  if ('num' in noted) return 'num' in code && code.num === noted.num;
  if ('field' in noted) return 'field' in code && code.field === noted.field;
  if ('neg' in noted) return 'neg' in code && isSameSum(code.neg, noted.neg);
  return 'op' in code && code.op === noted.op && isSameSum(code.left, noted.left) && isSameSum(code.right, noted.right);
}

/** Beginnings of the names that a script may read, which may put them together: "line" + 1. Empty for any names. */
export const mayRead = (script: string): string[] =>
  script.includes('getField')
    ? Array.from(script.matchAll(/"([^"\n\r]+)"|'([^'\n\r]+)'/g), ([, a, b]) => a ?? b ?? '')
    : [];
