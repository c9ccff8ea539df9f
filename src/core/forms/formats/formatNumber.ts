import type { FormValue } from '../formValue';
import type { NumberFormat } from './fieldFormats';
import { parseNumber } from './parseNumber';
import { separatorsOf } from './separators';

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

/** As the number functions of readers show it. */
export function formatNumber(value: number, format: NumberFormat): string {
  if (!Number.isFinite(value)) return '';
  const { currency, currencyBefore, parentheses } = format;
  const digits = formatDigits(value, format);
  const text = !currency ? digits : currencyBefore ? currency + digits : `${digits} ${currency}`;
  // What is rounded to nothing has no sign.
  if (value >= 0 || !/[1-9]/.test(digits)) return text;
  return parentheses ? `(${text})` : `-${text}`;
}

export const showsRed = (value: FormValue | undefined, format: NumberFormat | null | undefined) =>
  !!format?.red && typeof value === 'string' && parseNumber(value, format) < 0;
