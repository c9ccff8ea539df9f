// What a stored value can give, whatever it is. Nothing, or a usual value, for what makes no sense.
import { clamp } from '../../shared/clamp';
import type { Rgb } from '../geometry/color';
import { normalizeRect, type Point, type Rect } from '../geometry/geometry';

export type Fields = Readonly<Record<string, unknown>>;

/** In points from the origin. No page is as large. */
const FARTHEST = 1e6;
/** Of lines, letters and carets, in points. */
const LARGEST_SIZE = 1000;
const MOST_ITEMS = 100_000;

export const text = (value: unknown) => (typeof value === 'string' ? value : '');
/** Other programs end their lines with carriage returns. */
export const lined = (value: unknown) => text(value).replace(/\r\n?/g, '\n');
/** The text, or nothing for a blank one. */
export const shownText = (value: unknown) => (text(value).trim() ? text(value) : undefined);
export const flag = (value: unknown) => value === true || undefined;
export const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
export const numberOr = (value: unknown, otherwise: number) => (isNumber(value) ? value : otherwise);
export const positive = (value: unknown, otherwise: number) =>
  isNumber(value) && value > 0 ? Math.min(value, LARGEST_SIZE) : otherwise;

/** In universal time, so that the texts sort by time; empty for none. */
export function date(value: unknown) {
  const time = Date.parse(text(value));
  return Number.isNaN(time) ? '' : new Date(time).toISOString();
}

/** One of the names; nothing for the usual one, which is never written. */
export const nameIn = <Name extends string, Usual extends Name = never>(
  names: Readonly<Record<Name, unknown>>,
  value: unknown,
  usual?: Usual,
) =>
  typeof value === 'string' && Object.hasOwn(names, value) && value !== usual
    ? (value as Exclude<Name, Usual>)
    : undefined;

/** The sound ones. A list that no user could have made counts as empty. */
export function listOf<Item>(value: unknown, read: (item: unknown) => Item | undefined): Item[] {
  const items = Array.isArray(value) && value.length <= MOST_ITEMS ? value : [];
  return items.map(read).filter(item => item !== undefined);
}

function coordinates(value: unknown, count: number): number[] | undefined {
  const isSound = (part: unknown) => isNumber(part) && Math.abs(part) <= FARTHEST;
  return Array.isArray(value) && value.length === count && value.every(isSound) ? value : undefined;
}
export const point = (value: unknown) => coordinates(value, 2) as Point | undefined;
export function rect(value: unknown): Rect | undefined {
  const sides = coordinates(value, 4) as [number, number, number, number] | undefined;
  return sides && normalizeRect(...sides);
}

export function color(value: unknown): Rgb | undefined {
  if (!Array.isArray(value) || value.length !== 3 || !value.every(isNumber)) return undefined;
  return value.map(part => clamp(part, 0, 1)) as unknown as Rgb;
}

export function quarterTurn(value: unknown) {
  const turn = (((Math.round(numberOr(value, 0) / 90) * 90) % 360) + 360) % 360;
  return turn as 0 | 90 | 180 | 270;
}
