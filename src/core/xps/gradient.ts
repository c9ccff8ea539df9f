import type { Matrix } from '../geometry/geometry';
import type { LiteralDict } from '../pdf/objects';
import type { XpsColor } from './values';

export interface GradientStop extends XpsColor {
  offset: number;
}

export interface Gradient {
  /** Where it begins and ends: points, or circles with their radius. */
  from: readonly number[];
  to: readonly number[];
  /** From its own space to that of what it fills. */
  matrix: Matrix;
  /** From 0 to 1. */
  stops: readonly GradientStop[];
}

/** How often a gradient comes again on each side. */
const PERIODS = 10;
const MOST_STOPS = 200;

/** The gradient, written out as often as it comes again. */
export function repeatGradient(gradient: Gradient, reflects: boolean): Gradient {
  const { from, to, stops } = gradient;
  if (stops.length > MOST_STOPS) return gradient;
  // Circles begin in a point.
  const first = from.length === 3 ? 0 : -PERIODS;
  const count = PERIODS + 1 - first;
  const at = (period: number) => from.map((value, index) => value + period * ((to[index] as number) - value));
  const turned = stops.map(stop => ({ ...stop, offset: 1 - stop.offset })).reverse();
  return {
    ...gradient,
    from: at(first),
    to: at(first + count),
    stops: Array.from({ length: count }, (_, index) =>
      (reflects && (first + index) % 2 ? turned : stops).map(stop => ({
        ...stop,
        offset: (index + stop.offset) / count,
      })),
    ).flat(),
  };
}

/** A shading of its colours, or of how opaque they are as greys (ISO 32000-1, 8.7.4.5). */
export function shadingOf({ from, to, stops }: Gradient, what: 'color' | 'alpha'): LiteralDict {
  const valuesOf = (stop: GradientStop) => (what === 'color' ? stop.color : [stop.alpha]);
  const steps = stops.slice(1).flatMap((stop, index) => {
    const before = stops[index] as GradientStop;
    return stop.offset > before.offset ? [{ end: stop.offset, C0: valuesOf(before), C1: valuesOf(stop) }] : [];
  });
  return {
    ShadingType: from.length === 3 ? 3 : 2,
    ColorSpace: what === 'color' ? 'DeviceRGB' : 'DeviceGray',
    Coords: [...from, ...to],
    Extend: [true, true],
    Function: {
      FunctionType: 3,
      Domain: [0, 1],
      Functions: steps.map(({ C0, C1 }) => ({ FunctionType: 2, Domain: [0, 1], N: 1, C0, C1 })),
      Bounds: steps.slice(0, -1).map(({ end }) => end),
      Encode: steps.flatMap(() => [0, 1]),
    },
  };
}
