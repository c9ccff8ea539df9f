import type { FormValue } from '../formValue';
import type { NumberFormat } from './fieldFormats';
import { parseNumber } from './parseNumber';
import { separatorsOf } from './separators';

/** 0.07 is 7 hundredths, where 0.07 * 100 is a little more. */
export const movePoint = (value: number, places: number) => Number((value * 10 ** places).toPrecision(15));

/** The digits of a number, without its sign. */
export function formatDigits(value: number, format: Pick<NumberFormat, 'decimals' | 'separators'>): string {
  const size = Math.abs(value);
  // The binary number nearest to 8.165 is a little less, and would be rounded down.
  const places = String(size).split('.')[1]?.length ?? 0;
  const rounded = (places > format.decimals ? size + 10 ** -(places + 1) : size).toFixed(format.decimals);
  const [thousands, point] = separatorsOf(format);
  const [whole = '', decimals] = rounded.split('.');
  const grouped = thousands && whole.length > 3 ? whole.replace(/\B(?=(?:\d{3})+$)/g, thousands) : whole;
  return decimals ? grouped + point + decimals : grouped;
}

/** What is rounded to nothing has no sign. */
const isNegative = (value: number, digits: string) => value < 0 && /[1-9]/.test(digits);

/** As the number functions of readers show it; but for them, red numbers need no sign. */
export function formatNumber(value: number, format: NumberFormat): string {
  if (!Number.isFinite(value)) return '';
  const { currency, currencyBefore, parentheses } = format;
  const digits = formatDigits(value, format);
  const text = !currency ? digits : currencyBefore ? currency + digits : `${digits} ${currency}`;
  if (!isNegative(value, digits)) return text;
  return parentheses ? `(${text})` : `-${text}`;
}

export function showsRed(value: FormValue | undefined, format: NumberFormat | null | undefined): boolean {
  if (!format?.red || typeof value !== 'string') return false;
  const number = parseNumber(value, format);
  return isNegative(number, formatDigits(number, format));
}
