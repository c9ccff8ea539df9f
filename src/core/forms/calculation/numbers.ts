import type { FormValue } from '../formValue';

const PLAIN = /^-?\d+(\.\d+)?$/;

function parseNumber(text: string): number {
  const digits = text.replace(/[^\d.,-]/g, '');
  const decimal = Math.max(digits.lastIndexOf(','), digits.lastIndexOf('.'));
  const whole = digits.slice(0, decimal < 0 ? undefined : decimal).replace(/[.,]/g, '');
  return Number(decimal < 0 ? whole : `${whole}.${digits.slice(decimal + 1)}`);
}

/** What a field counts for. Whatever is no number is 0. */
export function readNumber(value: FormValue | undefined): number {
  if (typeof value !== 'string') return 0;
  return (PLAIN.test(value) ? Number(value) : parseNumber(value)) || 0;
}

/** Without the noise of binary fractions: 0.1 + 0.2 is "0.3". Empty for what is no number, such as a division by 0. */
export function plainNumber(value: number): string {
  if (!Number.isFinite(value)) return '';
  const rounded = Number(Number(value.toPrecision(15)).toFixed(10)) || 0;
  return Math.abs(rounded) < 1e-6 && rounded ? rounded.toFixed(10).replace(/0+$/, '') : String(rounded);
}
