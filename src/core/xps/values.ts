// What stands in the attributes of XPS markup.

import { clamp } from '../../shared/clamp';
import { encodeSrgb, type Rgb } from '../geometry/color';
import type { Matrix } from '../geometry/geometry';
import { numbersOf } from './numberScanner';
import { attribute, type XmlNode } from './xpsElement';

export interface XpsColor {
  color: Rgb;
  /** From 0 to 1, like the parts of the colour. */
  alpha: number;
}

/** Nothing when the attribute is missing or holds no number. */
export const numberIn = (node: XmlNode, name: string): number | undefined => numbersOf(attribute(node, name))[0];

export function parseMatrix(text: string): Matrix | undefined {
  const numbers = numbersOf(text);
  return numbers.length === 6 ? (numbers as unknown as Matrix) : undefined;
}

export function parseColor(text: string): XpsColor | undefined {
  const trimmed = text.trim();
  const [, alpha = 'ff', ...parts] = /^#([\da-f]{2})?([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(trimmed) ?? [];
  if (parts.length) return colorOf([alpha, ...parts].map(part => Number.parseInt(part, 16) / 255));

  if (/^sc#/i.test(trimmed)) {
    const numbers = numbersOf(trimmed.slice(3));
    const [opaque = 1, ...linear] = numbers.length === 3 ? [1, ...numbers] : numbers;
    return linear.length === 3 ? colorOf([opaque, ...linear.map(encodeSrgb)]) : undefined;
  }
  // The profile can't be applied. By the number of its colours, they are grey, RGB or CMYK.
  const [, values] = /^ContextColor\s+\S+\s(.*)$/is.exec(trimmed) ?? [];
  if (!values) return undefined;
  const [opaque = 1, ...inks] = numbersOf(values);
  const [first = 0, second = first, third = first, black] = inks;
  if (black === undefined) return colorOf([opaque, first, second, third]);
  return colorOf([opaque, ...[first, second, third].map(ink => (1 - ink) * (1 - black))]);
}

function colorOf(parts: readonly number[]): XpsColor {
  const [alpha = 1, red = 0, green = 0, blue = 0] = parts.map(part => clamp(part, 0, 1));
  return { color: [red, green, blue], alpha };
}
