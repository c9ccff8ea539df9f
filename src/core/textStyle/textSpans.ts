// Formatted parts of a text, kept in place while it is typed and formatted. Where parts overlap, the last one counts.
import { compact } from '../../shared/compact';

/** Offsets count as in a JavaScript text; `end` is not part of it. */
export interface StyleRange<Style extends object> {
  start: number;
  end: number;
  style: Style;
}

/** A key without a value takes away what the text has. */
export type StylePatch<Style extends object> = { [Key in keyof Style]?: Style[Key] | undefined };

// Two emojis can begin or end with the same half.
const HIGH_SURROGATE = /[\ud800-\udbff]/;
const LOW_SURROGATE = /[\udc00-\udfff]/;

export const styleAt = <Style extends object>(ranges: readonly StyleRange<Style>[], position: number) =>
  ranges.findLast(({ start, end }) => start <= position && position < end)?.style;

/** How many characters two texts have in common at their beginning, and at their end after that. */
export function commonEnds(before: string, after: string): [prefix: number, suffix: number] {
  const shorter = Math.min(before.length, after.length);
  let prefix = 0;
  while (prefix < shorter && before.charCodeAt(prefix) === after.charCodeAt(prefix)) prefix++;
  if (HIGH_SURROGATE.test(before.charAt(prefix - 1))) prefix--;
  let suffix = 0;
  const isSame = (fromEnd: number) =>
    before.charCodeAt(before.length - fromEnd) === after.charCodeAt(after.length - fromEnd);
  while (suffix < shorter - prefix && isSame(suffix + 1)) suffix++;
  if (LOW_SURROGATE.test(after.charAt(after.length - suffix))) suffix--;
  return [prefix, suffix];
}

/** The parts of a text after an edit: what is typed in a part, or where one begins, looks like that part. */
export function remapRanges<Style extends object>(
  before: string,
  after: string,
  ranges: readonly StyleRange<Style>[],
): StyleRange<Style>[] {
  const [prefix, suffix] = commonEnds(before, after);
  const moved = (position: number, inside: number) => {
    if (position <= prefix) return position;
    return position >= before.length - suffix ? position + after.length - before.length : inside;
  };
  return ranges.flatMap(({ start, end, style }) => {
    const from = Math.max(0, moved(start, prefix));
    const to = Math.min(after.length, moved(end, after.length - suffix));
    return to > from ? { start: from, end: to, style } : [];
  });
}

/** Formats a selection. The parts come back in order, without overlaps, and as few as possible. */
export function applyRangeStyle<Style extends object>(
  ranges: readonly StyleRange<Style>[],
  start: number,
  end: number,
  patch: StylePatch<Style>,
): StyleRange<Style>[] {
  if (end <= start) return [...ranges];
  const result: StyleRange<Style>[] = [];
  for (const [from, to] of stretches(ranges, start, end)) {
    const isSelected = start <= from && from < end;
    const style = compact({ ...styleAt(ranges, from), ...(isSelected && patch) }) as Style;
    if (Object.keys(style).length === 0) continue;
    const last = result.at(-1);
    if (last?.end === from && sameStyle(last.style, style)) last.end = to;
    else result.push({ start: from, end: to, style });
  }
  return result;
}

/** What parts of a text have that the text as a whole doesn't. */
export const partsBeside = <Style extends object>(whole: object, parts: readonly StyleRange<Style>[]) =>
  parts.flatMap(({ style, ...part }): StyleRange<Style>[] => {
    const own = Object.entries(style).filter(
      ([key, value]) => JSON.stringify(value) !== JSON.stringify(Reflect.get(whole, key)),
    );
    return own.length ? [{ ...part, style: Object.fromEntries(own) as Style }] : [];
  });

/** The patch of a command such as bold: off where the whole selection has it already. */
export function togglePatch<Style extends object>(
  ranges: readonly StyleRange<Style>[],
  start: number,
  end: number,
  patch: StylePatch<Style>,
): StylePatch<Style> {
  const selected = stretches(ranges, start, end).filter(([from]) => start <= from && from < end);
  const toggled = { ...patch };
  for (const key in patch) {
    const isOn = selected.length > 0 && selected.every(([from]) => styleAt(ranges, from)?.[key] === true);
    if (patch[key] === true && isOn) toggled[key] = false as Style[typeof key];
  }
  return toggled;
}

/** Between neighbouring edges, the style is the same everywhere. */
function stretches(ranges: readonly StyleRange<object>[], start: number, end: number): [from: number, to: number][] {
  if (end <= start) return [];
  const edges = new Set([start, end, ...ranges.flatMap(range => [range.start, range.end])]);
  const sorted = [...edges].sort((a, b) => a - b);
  return sorted.slice(1).map((to, index) => [sorted[index] ?? to, to]);
}

const sameStyle = (a: object, b: object) => inOrder(a) === inOrder(b);
const inOrder = (style: object) => JSON.stringify(Object.entries(style).sort(([a], [b]) => (a < b ? -1 : 1)));
