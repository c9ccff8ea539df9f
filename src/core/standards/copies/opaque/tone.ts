// Colours as they look on their ground through a veil. In every space that is a scale and an offset, so palettes, gradients
// and the /Decode of images take it too.

import type { Rgb } from '../../../geometry/color';
import { grayOf } from '../../../grayscale/light';
import type { Kind } from '../../../grayscale/spaces';

/** Of one component of a colour. */
export type Tone = (value: number, component: number) => number;

export const WHITE: Rgb = [1, 1, 1];

/** `strength` is 1 where nothing shines through. */
export function toneOf(kind: Kind, strength: number, multiplies: boolean, ground: Rgb): Tone {
  const rest = 1 - strength;
  if (kind === 'lab') return (value, component) => strength * value + (component ? 0 : rest * 100);
  const isInk = kind === 'cmyk' || kind === 'other';
  /** Of light. */
  const lit = (value: number, under: number) =>
    multiplies ? under * (rest + strength * value) : strength * value + rest * under;
  const grounds = kind === 'gray' ? [grayOf('rgb', ground)] : kind === 'other' ? [] : ground;
  return (value, component) => {
    const under = grounds[component] ?? 1;
    return isInk ? 1 - lit(1 - value, under) : lit(value, under);
  };
}

/** Undefined for inks of their own, which only their printer knows. */
export function lightOf(kind: Kind, values: readonly number[]): Rgb | undefined {
  const [first = 0, second = 0, third = 0, black = 0] = values;
  if (kind === 'gray') return [first, first, first];
  if (kind === 'rgb') return [first, second, third];
  if (kind === 'cmyk') return [first, second, third].map(ink => (1 - ink) * (1 - black)) as unknown as Rgb;
  return undefined;
}
