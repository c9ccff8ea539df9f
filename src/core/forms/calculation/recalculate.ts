import type { FormValue, FormValues } from '../formValue';
import { answerAt } from '../formValue';
import { calculationOrder, fieldsBelow } from './calculationOrder';
import type { CalculatedField, Operation } from './fieldCalculation';
import { type FormulaNode, tryParse } from './formula';
import { plainNumber, readNumber } from './numbers';

type AnswerOf = (name: string) => FormValue | undefined;
/** Gives the new values of those calculated fields whose value changes. */
export type Calculation = (answerOf: AnswerOf) => Record<string, string>;

/** As readers have them: an empty field counts as 0, in averages too. */
const OPERATIONS: Readonly<Record<Operation, (numbers: readonly number[]) => number>> = {
  sum: numbers => numbers.reduce((sum, number) => sum + number, 0),
  product: numbers => numbers.reduce((product, number) => product * number, 1),
  average: numbers => OPERATIONS.sum(numbers) / numbers.length,
  min: numbers => numbers.reduce((least, number) => Math.min(least, number)),
  max: numbers => numbers.reduce((most, number) => Math.max(most, number)),
};

/** What depends on the form alone is done once. `names` are those of all its fields. */
export function prepareCalculation(
  fields: readonly CalculatedField[],
  names: Iterable<string>,
  order: readonly string[] = [],
): Calculation {
  const below = fieldsBelow(names);
  const steps = calculationOrder(fields, order).map(({ name, calculation }) => {
    if (calculation.kind === 'formula') {
      const tree = tryParse(calculation.expression);
      return { name, work: (numberOf: (name: string) => number) => (tree ? workOut(tree, numberOf) : 0) };
    }
    const sources = calculation.fields.flatMap(field => below.get(field) ?? field);
    const operation = OPERATIONS[calculation.kind];
    return { name, work: (numberOf: (name: string) => number) => operation(sources.map(numberOf)) };
  });

  return answerOf => {
    const results = new Map<string, number>();
    const numberOf = (name: string) => results.get(name) ?? readNumber(answerOf(name));
    const changes: [string, string][] = [];
    for (const { name, work } of steps) {
      const result = work(numberOf);
      results.set(name, result);
      const text = plainNumber(result);
      const present = answerOf(name);
      if (present !== text && (!present || readNumber(present) !== Number(text))) changes.push([name, text]);
    }
    return Object.fromEntries(changes);
  };
}

function workOut(node: FormulaNode, numberOf: (name: string) => number): number {
  if ('num' in node) return node.num;
  if ('field' in node) return numberOf(node.field);
  if ('neg' in node) return -workOut(node.neg, numberOf);
  const [left, right] = [workOut(node.left, numberOf), workOut(node.right, numberOf)];
  return node.op === '+'
    ? left + right
    : node.op === '-'
      ? left - right
      : node.op === '*'
        ? left * right
        : left / right;
}

/** The new values of those calculated fields whose value changes. `values` has all fields of the form. */
export const recalculate = (fields: readonly CalculatedField[], values: FormValues, order: readonly string[] = []) =>
  prepareCalculation(fields, Object.keys(values), order)(name => answerAt(values, name));
