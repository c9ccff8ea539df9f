// The scripts by which fields are calculated are recognised, and never run.
import type { FieldCalculation, Operation } from './fieldCalculation';
import { tryParse } from './formula';

export const AF_NAMES: ReadonlyMap<string, Operation> = new Map([
  ['SUM', 'sum'],
  ['PRD', 'product'],
  ['AVG', 'average'],
  ['MIN', 'min'],
  ['MAX', 'max'],
]);

const MARKED = /\/\*\*\s*BVCALC(.*?)EVCALC\s*\*\*\//s;
const TEXT = /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'/.source;
const TEXTS = `(?:\\s*(?:${TEXT})\\s*,?)*\\s*`;
const SIMPLE = new RegExp(
  `^\\s*AFSimple_Calculate\\s*\\(\\s*["'](\\w+)["']\\s*,\\s*(?:new\\s+Array\\s*\\((${TEXTS})\\)|\\[(${TEXTS})\\]|(${TEXT}))\\s*\\)[\\s;]*$`,
  's',
);

const textsIn = (list: string) =>
  Array.from(list.matchAll(new RegExp(TEXT, 'g')), ([text]) => text.slice(1, -1).replace(/\\(.)/gs, '$1'));

/** Null for a script that we don't understand. */
export function parseCalculationScript(script: string): FieldCalculation | null {
  const expression = MARKED.exec(script)?.[1]?.trim();
  if (expression !== undefined) return tryParse(expression) ? { kind: 'formula', expression } : null;
  // As part of a longer script, the call may tell only half of the sum.
  const [, name = '', inArray, inBrackets, inText] = SIMPLE.exec(script) ?? [];
  const kind = AF_NAMES.get(name.toUpperCase());
  const names = textsIn(inArray ?? inBrackets ?? inText ?? '');
  const fields = inText === undefined ? names : (names[0] ?? '').split(',').flatMap(name => name.trim() || []);
  return kind && fields.length ? { kind, fields } : null;
}
