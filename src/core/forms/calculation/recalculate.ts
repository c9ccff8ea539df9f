import { unlessEmpty } from '../../../shared/compact';
import { parseNumber } from '../formats/parseNumber';
import { answerAt, type FormValue, type FormValues } from '../formValue';
import { answerForOthers, type FieldFacts } from '../formWidget';
import { calculationOrder, fieldsMeant } from './calculationOrder';
import type { CalculatedField, FieldCalculation } from './fieldCalculation';
import { type FormulaNode, tryParse } from './formula';
import { operate } from './operations';
import { plainNumber } from './plainNumber';
import { Answer, amountOf, workOutScript } from './workOutScript';

type SourceFacts = Partial<Pick<FieldFacts, 'kind' | 'inputFormat' | 'options'>>;

/** Gives the new values of those calculated fields whose value changes. */
export type Calculation = (answerOf: (name: string) => FormValue | undefined) => Record<string, string>;

/** A field that is read. Finding it by its name each time would take most of the time. */
interface Source {
  name: string;
  facts?: SourceFacts;
  /** Once it has been read or calculated. */
  answer?: Answer;
}

type Read = (source: Source) => Answer;
type Work = (read: Read) => number | string | undefined;

/** Does once what depends on the form alone. `fields` are all that it has. */
export function prepareCalculation(
  calculated: readonly CalculatedField[],
  fields: ReadonlyMap<string, SourceFacts>,
  order: readonly string[] = [],
): Calculation {
  const sources = new Map<string, Source>();
  function sourceOf(name: string): Source {
    const source = sources.get(name) ?? { name, facts: fields.get(name) };
    sources.set(name, source);
    return source;
  }
  const meant = fieldsMeant(fields.keys());
  const groups = new Map<string, readonly Source[]>();
  function sourcesOf(name: string) {
    const sources = groups.get(name) ?? (unlessEmpty(meant(name)) ?? [name]).map(sourceOf);
    groups.set(name, sources);
    return sources;
  }
  /** Thousands of fields may read the same group. */
  const meantBy = (names: readonly string[]) =>
    names.length === 1 ? sourcesOf(names[0] as string) : names.flatMap(sourcesOf);
  const steps = calculationOrder(calculated, order).map(({ name, calculation }) => ({
    field: sourceOf(name),
    workOut: workFor(calculation, sourceOf, meantBy),
  }));

  return answerOf => {
    for (const source of sources.values()) source.answer = undefined;
    const read = (source: Source) => (source.answer ??= readAnswer(answerOf(source.name), source.facts));
    const changes: [string, string][] = [];
    for (const { field, workOut } of steps) {
      const result = workOut(read);
      if (result === undefined) continue;
      const present = read(field);
      const isNumber = typeof result === 'number';
      const text = isNumber ? plainNumber(result) : result;
      field.answer = new Answer(text, text === '' ? Number.NaN : isNumber ? Number(text) : parseNumber(text));
      // The file may hold the same number in another writing.
      const isSame = text === present.text || (isNumber && field.answer.number === present.number);
      if (!isSame) changes.push([field.name, text]);
    }
    return Object.fromEntries(changes);
  };
}

function workFor(
  calculation: FieldCalculation,
  sourceOf: (name: string) => Source,
  meantBy: (names: readonly string[]) => readonly Source[],
): Work {
  const numbersOf = (sources: readonly Source[], read: Read) => sources.map(source => amountOf(read(source)));
  if (calculation.kind === 'script') {
    return read =>
      workOutScript(calculation.steps, {
        read: name => read(sourceOf(name)),
        operate: (operation, names) => operate(operation, numbersOf(meantBy(names), read)),
      });
  }
  if (calculation.kind === 'formula') {
    const tree = tryParse(calculation.expression);
    return read => (tree ? resultOf(tree, name => amountOf(read(sourceOf(name)))) : undefined);
  }
  const sources = meantBy(calculation.fields);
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
function readAnswer(value: FormValue | undefined, facts: SourceFacts = {}): Answer {
  const { kind, options, inputFormat } = facts;
  const isOff = value === false || (kind === 'radio' && !value);
  const text = isOff
    ? 'Off'
    : value === true
      ? (options?.[0]?.value ?? 'Yes')
      : String(answerForOthers(facts, value ?? ''));
  const format = inputFormat?.kind === 'number' ? inputFormat.format : undefined;
  return new Answer(text, text ? parseNumber(text, format) : Number.NaN);
}

/** The new values of those calculated fields whose value changes. `values` has all fields of the form. */
export function recalculate(fields: readonly CalculatedField[], values: FormValues, order: readonly string[] = []) {
  const names = new Map(Object.keys(values).map(name => [name, {}]));
  return prepareCalculation(fields, names, order)(name => answerAt(values, name));
}
