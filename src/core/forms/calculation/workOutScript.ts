// The steps that an author's script was read into, worked out as readers do.
import { parseNumber } from '../formats/parseNumber';
import { RESULT, type ScriptNode, type ScriptStep } from './authorScript';
import type { Operation } from './operations';

/** The answer of a field. Readers take it for a number wherever it is one. */
export class Answer {
  /**
   * `number` is NaN for an empty text, and the functions below then go by `text`.
   */
  constructor(
    readonly text: string,
    readonly number: number,
  ) {}
}

/** Longer texts are no amounts. */
const LONGEST_AMOUNT = 60;

/** "25 1/2", "1 200 1/2 h", "1/2". */
const FRACTION = /^([-−–]?)\s?(?:(\d{1,3}(?:\s\d{3})+|\d+)\s+)?(\d{1,2})\s?[/⁄]\s?([1-9]\d?)(?:\s*[^\d\s][^\d]*)?$/u;
/**
 * The leading space parts the fraction from a whole number before it: "25½" becomes "25 1/2",
 * which gives 25.5.
 */
const SIGNS: Readonly<Record<string, string>> = { '½': ' 1/2', '¼': ' 1/4', '¾': ' 3/4' };

function withFraction(text: string): number | undefined {
  const written = text.replace(/[½¼¾]/, sign => SIGNS[sign] ?? sign).trim();
  const [, sign, whole, part, of] = FRACTION.exec(written) ?? [];
  // Without a whole number, only a proper fraction with a denominator up to 9 counts: "1/2" is
  // 0.5, while "3/2" and "5/12" are refused.
  const share = Number(part) / Number(of);
  // "5/12" is a day.
  if (!part || (!whole && (share >= 1 || Number(of) > 9))) return undefined;
  return (sign ? -1 : 1) * (Number((whole ?? '0').replace(/\s/g, '')) + share);
}

/** What a sum counts for an answer. As for other readers, "5 jours" are 5, and a word alone is nothing. */
export function amountOf({ text, number }: Answer): number {
  if (!Number.isNaN(number)) return number;
  if (text.length > LONGEST_AMOUNT) return 0;
  // No letter may stand before the last digit, and something else must follow it: "5 jours" yields
  // "5", but "12 h 30 min" yields nothing and counts as 0.
  const [, amount] = /^([^\p{L}]*\d)\D+$/u.exec(text.trim()) ?? [];
  return withFraction(text) ?? ((amount && parseNumber(amount)) || 0);
}

type Value = number | string | boolean | Answer;

export interface FieldReader {
  read(name: string): Answer;
  operate(kind: Operation, fields: readonly string[]): number;
}

/** A script may double a text again and again. */
const LONGEST_TEXT = 10_000;

const bare = (value: Value) =>
  value instanceof Answer ? (Number.isNaN(value.number) ? value.text : value.number) : value;
/**
 * An empty answer is 0, but a word becomes NaN, unlike in `amountOf`, where it is 0.
 */
const numberOf = (value: Value) => Number(value instanceof Answer && !value.text ? 0 : bare(value));
const textOf = (value: Value) => (value instanceof Answer ? value.text : String(value));

const isNumeric = (value: Value) =>
  value instanceof Answer ? !(value.text && Number.isNaN(value.number)) : typeof value !== 'string';

/** In JavaScript 2 + "" + 3 is "23". An empty field counts for nothing here, as everywhere. */
function add(left: Value, right: Value): Value {
  // Handing `right` back as it is keeps its text, and two empty fields stay empty instead of
  // adding up to 0.
  if (left instanceof Answer && right instanceof Answer && !left.text) return right;
  if (isNumeric(left) && isNumeric(right)) return numberOf(left) + numberOf(right);
  return (textOf(left) + textOf(right)).slice(0, LONGEST_TEXT);
}

/**
 * Values of different types are compared as numbers, so an empty answer equals 0. NaN equals
 * nothing, itself included.
 */
function isSame(left: Value, right: Value) {
  const [a, b] = [bare(left), bare(right)];
  return typeof a === typeof b ? a === b : Number(a) === Number(b);
}

function isLess(left: Value, right: Value) {
  const [a, b] = [bare(left), bare(right)];
  return typeof a === 'string' && typeof b === 'string' ? a < b : Number(a) < Number(b);
}

const OPERATORS: Readonly<Record<string, (left: Value, right: Value) => Value>> = {
  '+': add,
  '-': (a, b) => numberOf(a) - numberOf(b),
  '*': (a, b) => numberOf(a) * numberOf(b),
  '/': (a, b) => numberOf(a) / numberOf(b),
  '%': (a, b) => numberOf(a) % numberOf(b),
  '==': isSame,
  '!=': (a, b) => !isSame(a, b),
  '===': (a, b) => typeof bare(a) === typeof bare(b) && isSame(a, b),
  '!==': (a, b) => typeof bare(a) !== typeof bare(b) || !isSame(a, b),
  '<': isLess,
  '>': (a, b) => isLess(b, a),
  '<=': (a, b) => isLess(a, b) || isSame(a, b),
  '>=': (a, b) => isLess(b, a) || isSame(a, b),
};

/**
 * Kept within 0 and 20, with NaN as 0, because `toFixed` throws on a count out of its range.
 */
const decimals = (value: Value | undefined) => Math.min(Math.max(numberOf(value ?? 0), 0), 20) || 0;

const FUNCTIONS: Readonly<Record<string, (value: Value, second?: Value) => Value>> = {
  AFMakeNumber: value => (value instanceof Answer ? amountOf(value) : numberOf(value) || 0),
  Number: numberOf,
  String: textOf,
  isNaN: value => Number.isNaN(numberOf(value)),
  parseFloat: value => Number.parseFloat(String(bare(value))),
  parseInt: (value, radix) => Number.parseInt(String(bare(value)), radix === undefined ? undefined : numberOf(radix)),
  toFixed: (value, digits) => numberOf(value).toFixed(decimals(digits)),
};

/** The new value of the field; undefined if the script leaves it as it is. */
export function workOutScript(steps: readonly ScriptStep[], reader: FieldReader) {
  // One map for the whole run, so what a branch sets is still there after it. A variable that is
  // read before it is set is an empty text.
  const variables = new Map<string, Value>();

  function run(steps: readonly ScriptStep[]) {
    for (const step of steps) {
      if ('set' in step) variables.set(step.set, worth(step.to));
      else run(isTrue(step.test) ? step.yes : step.no);
    }
  }
  const isTrue = (node: ScriptNode) => Boolean(bare(worth(node)));

  // Nodes are told apart by the keys they have. An answer stays an `Answer` on its way up, since
  // `add` needs both its text and its number to choose between adding and joining.
  function worth(node: ScriptNode): Value {
    if ('num' in node) return node.num;
    if ('text' in node) return node.text;
    if ('field' in node) return reader.read(node.field);
    if ('variable' in node) return variables.get(node.variable) ?? '';
    if ('fields' in node) return reader.operate(node.kind, node.fields);
    if ('neg' in node) return -numberOf(worth(node.neg));
    if ('not' in node) return !isTrue(node.not);
    if ('test' in node) return worth(isTrue(node.test) ? node.yes : node.no);
    if ('call' in node) return call(node.call, node.with.map(worth));
    const left = worth(node.left);
    // As in JavaScript, the result is one of the operands, not a boolean, and the right one is
    // worked out only if needed. With an answer of "0", `field || 7` gives 7.
    if (node.op === '&&') return bare(left) ? worth(node.right) : left;
    if (node.op === '||') return bare(left) ? left : worth(node.right);
    return OPERATORS[node.op]?.(left, worth(node.right)) ?? '';
  }

  run(steps);
  // A script that never sets the result, for example because its test failed, yields undefined,
  // and `prepareCalculation` then skips the field. Numbers leave unchecked, as `plainNumber`
  // empties those that are not finite; the same outcome as a text, such as 1 / 0 + "", is emptied
  // here.
  const result = variables.get(RESULT);
  if (result === undefined || typeof result === 'number') return result;
  const text = textOf(result);
  return /^(?:NaN|-?Infinity)$/.test(text) ? '' : text;
}

/**
 * Functions of `Math` take all values as numbers, the others at most two as they are. A missing
 * first value counts as an empty text, and so does the result of a name that `FUNCTIONS` lacks.
 */
function call(name: string, values: readonly Value[]): Value {
  const mathematical = Math[name.replace('Math.', '') as 'max'];
  if (name.startsWith('Math.')) return mathematical(...values.map(numberOf));
  return FUNCTIONS[name]?.(values[0] ?? '', values[1]) ?? '';
}
