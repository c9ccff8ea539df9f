import { sameColor } from '../../../core/geometry/color';
import type { StylePatch } from '../../../core/textStyle/textSpans';
import type { TextStyle } from '../../../core/textStyle/textStyle';
import type { FontEntry } from '../../state/typing/fontDialog';

/** The id of the font that is meant by what was typed. */
export function matchFamily(typed: string, entries: readonly FontEntry[]): string | undefined {
  const name = typed.trim().toLowerCase();
  return name ? entries.find(({ id, label }) => [id, label].some(own => own.toLowerCase() === name))?.id : undefined;
}

const isSame = (a: unknown, b: unknown) =>
  Array.isArray(a) && Array.isArray(b) ? sameColor(a as never, b as never) : a === b;

/** What is off may be stored as that, or not at all. */
const plain = (value: unknown) => (value === false ? undefined : value);

/** What the user has changed. A key without a value takes away what was there. */
export function fontChanges(before: TextStyle, after: TextStyle): StylePatch<TextStyle> {
  const keys = [...new Set([...Object.keys(before), ...Object.keys(after)])] as (keyof TextStyle)[];
  const changed = keys.filter(key => !isSame(plain(before[key]), plain(after[key])));
  return Object.fromEntries(changed.map(key => [key, after[key]]));
}
