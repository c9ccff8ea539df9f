import { parseNumber } from '../pages/parseNumber';
import { endOf } from '../pages/segments';
import { beginsSmall } from '../structure/sentences';
import { PITCH } from '../structure/tables/upperLines';
import type { SheetLine } from './sheetLines';
import type { WordSegment } from './wordSegments';

/** Rates of payslips have four decimals. */
const AMOUNT = /^[-−(]?\d[\d\s.]*,\d\d(?:\d\d)?\D{0,3}$/;

/** The amount whose digits go on in a second line, because it was too long for its column: "1 800 617,6" above "7". */
export function wholeAmount(texts: readonly string[]): string | undefined {
  const amount = texts.join('');
  if (!AMOUNT.test(amount) || !parseNumber(amount) || parseNumber(texts.join(' '))) return undefined;
  // "10" above "2,50" is a quantity and its price.
  const start = texts.slice(0, -1).join('');
  return parseNumber(start) && !/,\d(?:\d\d)?$/.test(start) ? undefined : amount;
}

const DAY = /^\d\d(?:\/\d\d|([/.-])\d\d\1(?:\d\d|(?:19|20)\d\d))$/;

/** The day that goes on in a second line: "08/05/201" above "3". */
export function wholeDay(texts: readonly string[]): string | undefined {
  const day = texts.join('');
  return texts.length > 1 && DAY.test(day) ? day : undefined;
}

interface Cut {
  start: WordSegment;
  end: WordSegment;
  whole: WordSegment;
  /** "4 977" above "093,78", which may be two figures too. */
  isAtSpace: boolean;
}

/**
 * Each amount or day that its narrow column cuts, or parts from its unit, in tables without upright lines, stands whole in its
 * row: what is left in two cells would be two wrong figures. The texts of the row stand beside its first line, its last one, or
 * in the middle.
 */
export function joinCutTexts(lines: readonly SheetLine[]): SheetLine[] {
  const found = [...lines];
  for (let at = 1; at < found.length; at++) {
    for (const from of [at - 1, at - 2]) {
      const [upper, lower] = [found[from], found[at]];
      if (!upper || !lower || upper.y - lower.y > PITCH * upper.size) break;
      const row = rowOf(upper, found.slice(from + 1, at), lower, lines);
      if (!row) continue;
      found.splice(from, at + 1 - from, ...row);
      at = from;
      break;
    }
  }
  return found;
}

/** The lines that are left of a row's first and last line, and of the one between. */
function rowOf(upper: SheetLine, [middle]: readonly SheetLine[], lower: SheetLine, lines: readonly SheetLine[]) {
  const cuts = lower.segments.flatMap(end =>
    upper.segments.flatMap(start => cutText(start, end, lines, !!middle) ?? []),
  );
  const without = ({ segments }: SheetLine) =>
    segments.filter(one => !cuts.some(({ start, end }) => one === start || one === end));
  const [above, below] = [without(upper), without(lower)];
  // Beside a text and the rest of its amount, another amount is of a row of its own.
  if (!cuts.length || (above.length && below.some(({ text }) => parseNumber(text)))) return undefined;
  if (middle && (above.length || below.length)) return undefined;
  const own = middle?.segments ?? (above.length ? above : below);
  const isNamed = own.some(({ text }) => /\p{L}/u.test(text));
  const goesOn = above.length > 0 && below.every(({ text }) => beginsSmall(text));
  if (!(isNamed && (middle || goesOn)) && cuts.some(({ isAtSpace }) => isAtSpace)) return undefined;
  const row = middle ?? (above.length ? upper : lower);
  const segments = [...own, ...cuts.map(({ whole }) => whole)].sort((a, b) => a.x - b.x);
  if (segments.some((one, at) => at > 0 && one.x < endOf(segments[at - 1] as WordSegment))) return undefined;
  const isBoth = above.length > 0 && below.length > 0;
  const words = [upper, ...(middle ? [middle] : []), lower].flatMap(({ words }) => words).sort((a, b) => a.x - b.x);
  return [{ ...row, segments, words }, ...(isBoth ? [{ ...lower, segments: below }] : [])];
}

const UNIT = /^(?:€|EUR|%|\))$/;

/** In text sizes. */
const [NEAR, SPACE] = [0.3, 0.25];

function cutText(
  start: WordSegment,
  end: WordSegment,
  lines: readonly SheetLine[],
  isAround: boolean,
): Cut | undefined {
  if (start.cell || end.cell || start.size !== end.size) return undefined;
  const areAligned = [start.x - end.x, endOf(start) - endOf(end), start.x + endOf(start) - end.x - endOf(end)];
  // On the right, the space before a unit may hang behind the amount.
  const near = UNIT.test(end.text) ? NEAR + SPACE : NEAR;
  if (!areAligned.some(far => Math.abs(far) < near * start.size)) return undefined;
  const texts = [start.text, end.text];
  const day = wholeDay(texts);
  const sure = day ?? (UNIT.test(end.text) && AMOUNT.test(start.text) ? texts.join(' ') : undefined);
  if (sure) return { start, end, whole: { ...start, text: sure }, isAtSpace: false };
  const atDigit = wholeAmount(texts);
  const text = atDigit ?? texts.join(' ');
  if (!atDigit && !(AMOUNT.test(text) && parseNumber(text))) return undefined;
  const cut = { start, end, whole: { ...start, text }, isAtSpace: !atDigit };
  // The name of their row stands between the two.
  if (atDigit && isAround) return cut;
  // What fits into the column is shorter.
  const width = start.width + end.width + (atDigit ? 0 : SPACE * start.size);
  const inColumn = lines
    .flatMap(({ segments }) => segments)
    .filter(one => one.x < endOf(start) && endOf(one) > start.x);
  const others = inColumn.filter(one => AMOUNT.test(one.text));
  const areAllCut = !others.length && inColumn.filter(one => /,\d$/.test(one.text)).length > 1;
  return (others.length || (atDigit && areAllCut)) && others.every(one => one.width < width) ? cut : undefined;
}
