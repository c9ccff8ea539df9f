import type { Rgb } from '../geometry/color';
import type { Matrix, Rect } from '../geometry/geometry';
import { isRegular } from '../pdf/file/byteClasses';
import { toHex } from '../pdf/strings';
import { isDict, isName, isNumber, isString, type Operand } from './operands';

/** How each number of ten-thousandths is written: to ask for the digits of a fraction takes eight times as long. */
let decimals: readonly string[] | undefined;
const writtenDecimals = () =>
  Array.from({ length: 1e4 }, (_, part) => (part ? `.${String(part).padStart(4, '0').replace(/0+$/, '')}` : ''));

/** With four decimals at most, and never with an exponent, which PDF doesn't have. */
export function formatNumber(value: number): string {
  if (!Number.isFinite(value)) return '0';
  if (Math.abs(value) >= 1e9) {
    return Math.abs(value) < 1e15 ? String(Math.round(value * 1e4) / 1e4) : String(BigInt(Math.round(value)));
  }
  decimals ??= writtenDecimals();
  const parts = Math.abs(Math.round(value * 1e4));
  const whole = Math.floor(parts / 1e4);
  const written = `${whole}${decimals[parts - whole * 1e4]}`;
  return value < 0 && parts ? `-${written}` : written;
}

/** The operator after its numbers. */
export const operator = (name: string, ...numbers: readonly number[]) => [...numbers.map(formatNumber), name].join(' ');

export const place = (matrix: Matrix) => operator('cm', ...matrix);
export const fillColor = (color: Rgb) => operator('rg', ...color);
export const boxPath = ([x1, y1, x2, y2]: Rect) => operator('re', x1, y1, x2 - x1, y2 - y1);

/** With nine digits, whatever its size: for matrices, which may scale by a millionth. */
export function formatExact(value: number): string {
  if (!Number.isFinite(value) || value === 0) return '0';
  const decimals = Math.min(Math.max(8 - Math.floor(Math.log10(Math.abs(value))), 0), 40);
  const written = Math.abs(value) < 1e15 ? value.toFixed(decimals) : formatNumber(value);
  return written.includes('.') ? written.replace(/\.?0+$/, '') : written;
}

export const hexString = (bytes: Uint8Array) => `<${toHex(bytes)}>`;

/** A name as `parseContent` gave it, with its slash. Written as it stands, a name with a space would be two words. */
export const formatName = (name: string) =>
  `/${Array.from(name, character => {
    const byte = character.charCodeAt(0);
    return byte > 32 && byte < 127 && isRegular(byte) && character !== '#' ? character : `#${toHex([byte])}`;
  }).join('')}`;

/** An operand as `parseContent` gave it. */
export function formatOperand(operand: Operand): string {
  if (isNumber(operand)) return formatExact(operand);
  if (isName(operand)) return formatName(operand.v);
  if (isString(operand)) return hexString(operand.v);
  if (Array.isArray(operand)) return `[${operand.map(formatOperand).join(' ')}]`;
  if (isDict(operand))
    return `<<${[...operand.v].map(([key, value]) => `${formatName(key)} ${formatOperand(value)}`).join(' ')}>>`;
  return String(operand);
}
