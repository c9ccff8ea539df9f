import { indexOfName } from './dateNames';
import { type Moment, piecesOf } from './datePattern';

type Part = keyof Moment;

const PARTS: Readonly<Record<string, Part>> = {
  d: 'day',
  m: 'month',
  y: 'year',
  H: 'hour',
  h: 'hour',
  M: 'minute',
  s: 'second',
};
/** What stands between the numbers: "1er février 2024 à 14 h 30". */
const FILLERS = new Set('er le de del den à a las the of at st nd rd th h m min s uhr um'.split(' '));

/** A date of the right shape that doesn't exist. */
export const IMPOSSIBLE = Symbol('impossible');

/**
 * A date or time as offices type it, its numbers in the order of the pattern: "1/2/24", "01022024", "14h30". Undefined
 * for what has another shape. Without a year it is one of `thisYear`.
 */
export function readDate(pattern: string, typed: string, thisYear?: number): Moment | typeof IMPOSSIBLE | undefined {
  const found = typed.length < 100 ? (typed.toLowerCase().match(/\d+|\p{L}+/gu) ?? []) : [];
  const words = found.filter(text => !/^\d/.test(text));
  const pieces = piecesOf(pattern);
  const asked = partsOf(pieces);

  let month: number | undefined;
  let half: string | undefined;
  for (const word of words) {
    const index = indexOfName(word, 'month');
    if (index !== undefined && month === undefined && asked.includes('month')) month = index + 1;
    else if (/^[ap]m?$/.test(word) && asked.includes('hour')) half = word.charAt(0);
    else if (!FILLERS.has(word) && indexOfName(word, 'weekday') === undefined) return undefined;
  }

  const parts = month === undefined ? asked : asked.filter(part => part !== 'month');
  const numbers = splitDigits(
    found.filter(text => /^\d/.test(text)),
    parts,
  );
  const order = orderOf(numbers, parts, thisYear !== undefined && asked.includes('day'));
  if (!order) return undefined;
  // Of a day alone, any leap year will do.
  const year = asked.includes('year') ? thisYear : undefined;
  const moment: Moment = { year: year ?? 2000, month: month ?? 1, day: 1, hour: 0, minute: 0, second: 0 };
  for (const [at, part] of order.entries()) {
    const digits = numbers[at] ?? '';
    const isYear = part === 'year';
    if (isYear ? !/^(?:\d\d|[1-9]\d{3})$/.test(digits) : digits.length > 2) return undefined;
    moment[part] = Number(digits) + (isYear && digits.length === 2 ? (Number(digits) < 50 ? 2000 : 1900) : 0);
  }
  if (order.includes('hour') && moment.hour <= 12) {
    if (half) moment.hour = (moment.hour % 12) + (half === 'p' ? 12 : 0);
    // Half past two is at night or in the afternoon.
    else if (pieces.some(piece => piece.startsWith('t')) && moment.hour > 0) return undefined;
  }
  return exists(moment) ? moment : IMPOSSIBLE;
}

/** Weekdays follow from the rest. */
const partsOf = (pieces: readonly string[]) => [
  ...new Set(pieces.flatMap(piece => (piece.startsWith('ddd') ? [] : (PARTS[piece.charAt(0)] ?? [])))),
];

/** "01022024" has no separators. */
function splitDigits(numbers: readonly string[], parts: readonly Part[]): readonly string[] {
  const [run = ''] = numbers;
  if (numbers.length !== 1 || parts.length < 2 || run.length < 3) return numbers;
  // "930" is half past nine.
  const digits = parts[0] === 'hour' && run.length % 2 ? `0${run}` : run;
  const yearLength = digits.length - 2 * (parts.length - 1);
  if (parts.includes('year') && yearLength !== 2 && yearLength !== 4) return numbers;
  const pieces: string[] = [];
  let rest = digits;
  for (const part of parts) {
    const length = part === 'year' ? yearLength : 2;
    if (rest) pieces.push(rest.slice(0, length));
    rest = rest.slice(length);
  }
  return rest ? numbers : pieces;
}

/** Which part each number is. */
function orderOf(
  numbers: readonly string[],
  parts: readonly Part[],
  mayLackYear: boolean,
): readonly Part[] | undefined {
  const order = [...parts];
  const leaveOut = (part: Part) => {
    if (numbers.length < order.length && order.includes(part)) order.splice(order.indexOf(part), 1);
  };
  if (order.includes('hour')) leaveOut('second');
  if (order[0] === 'hour') leaveOut('minute');
  if (mayLackYear && numbers.length > 0) leaveOut('year');
  if (numbers.length !== order.length) return undefined;
  // "2024-02-01" has but one meaning.
  if (numbers[0]?.length !== 4 || order[0] === 'year' || numbers.length < 3) return order;
  const date: readonly Part[] = ['year', 'month', 'day'];
  return date.every(part => order.includes(part)) ? [...date, ...order.filter(part => !date.includes(part))] : order;
}

function exists({ year, month, day, hour, minute, second }: Moment) {
  const date = new Date(Date.UTC(year, month - 1, day));
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day && hour < 24 && minute < 60 && second < 60;
}
