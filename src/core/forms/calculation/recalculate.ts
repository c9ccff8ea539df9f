import { parseNumber } from '../formats/parseNumber';
import { answerAt, type FormValue, type FormValues } from '../formValue';
import type { FieldFacts } from '../formWidget';
import { calculationOrder, fieldsBelow } from './calculationOrder';
import type { CalculatedField, FieldCalculation } from './fieldCalculation';
import { type FormulaNode, tryParse } from './formula';
import { operate } from './operations';
import { plainNumber } from './plainNumber';
import { Answer, workOutScript } from './workOutScript';

type SourceFacts = Partial<Pick<FieldFacts, 'kind' | 'inputFormat' | 'options'>>;

/** Gives the new values of those calculated fields whose value changes. */
export type Calculation = (answerOf: (name: string) => FormValue | undefined) => Record<string, string>;

/** Does once what depends on the form alone. `fields` are all that it has. */
export function prepareCalculation(
  calculated: readonly CalculatedField[],
  fields: ReadonlyMap<string, SourceFacts>,
  order: readonly string[] = [],
): Calculation {
  const below = fieldsBelow(fields.keys());
  const steps = calculationOrder(calculated, order).map(({ name, calculation }) => ({
    name,
    workOut: preparedWork(calculation, below),
  }));

  return answerOf => {
    const answers = new Map<string, Answer>();
    const read = (name: string) => {
      const known = answers.get(name);
      if (known) return known;
      const answer = readAnswer(answerOf(name), fields.get(name));
      answers.set(name, answer);
      return answer;
    };
    const changes: [string, string][] = [];
    for (const { name, workOut } of steps) {
      const result = workOut(read);
      if (result === undefined) continue;
      const present = read(name);
      const text = typeof result === 'number' ? plainNumber(result) : result;
      const number = text ? parseNumber(text) : Number.NaN;
      answers.set(name, new Answer(text, number));
      // The file may hold the same number in another writing.
      const isSame = text === present.text || (typeof result === 'number' && number === present.number);
      if (!isSame) changes.push([name, text]);
    }
    return Object.fromEntries(changes);
  };
}

type Read = (name: string) => Answer;
type Work = (read: Read) => number | string | undefined;

function preparedWork(calculation: FieldCalculation, below: ReadonlyMap<string, readonly string[]>): Work {
  const sourcesOf = (names: readonly string[]) => names.flatMap(name => below.get(name) ?? name);
  const numbersOf = (sources: readonly string[], read: Read) => sources.map(name => read(name).number || 0);

  if (calculation.kind === 'script') {
    return read =>
      workOutScript(calculation.steps, {
        read,
        operate: (kind, names) => operate(kind, numbersOf(sourcesOf(names), read)),
      });
  }
  if (calculation.kind === 'formula') {
    const tree = tryParse(calculation.expression);
    return read => (tree ? resultOf(tree, name => read(name).number || 0) : undefined);
  }
  const sources = sourcesOf(calculation.fields);
  return read => operate(calculation.kind, numbersOf(sources, read));
}

function resultOf(node: FormulaNode, numberOf: (name: string) => number): number {
  if ('num' in node) return node.num;
  if ('field' in node) return numberOf(node.field);
  if ('neg' in node) return -resultOf(node.neg, numberOf);
  const [left, right] = [resultOf(node.left, numberOf), resultOf(node.right, numberOf)];
  return node.op === '+'
    ? left + right
    : node.op === '-'
      ? left - right
      : node.op === '*'
        ? left * right
        : left / right;
}

/** A box that is off answers "Off" to a script, and one that is on its export value, which may be an amount. */
function readAnswer(value: FormValue | undefined, { kind, options, inputFormat }: SourceFacts = {}): Answer {
  const isOff = value === false || (kind === 'radio' && !value);
  const text = isOff ? 'Off' : value === true ? (options?.[0]?.value ?? 'Yes') : String(value ?? '');
  const format = inputFormat?.kind === 'number' ? inputFormat.format : undefined;
  return new Answer(text, text ? parseNumber(text, format) : Number.NaN);
}

/** The new values of those calculated fields whose value changes. `values` has all fields of the form. */
export function recalculate(fields: readonly CalculatedField[], values: FormValues, order: readonly string[] = []) {
  const names = new Map(Object.keys(values).map(name => [name, {}]));
  return prepareCalculation(fields, names, order)(name => answerAt(values, name));
}
