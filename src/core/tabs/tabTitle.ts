import { clamp } from '../../shared/clamp';

export interface TitleParts {
  /** It is cut where room runs out. */
  head: string;
  /** Always shown. */
  tail: string;
  extension: string;
}

// In UTF-16 code units.
const SHORT = 20;
const TAIL = 6;
const MAX_EXTENSION = 6;
/** Of the head, in the narrowest tab. */
const ALWAYS_SHOWN = 3;
/** On each side of the place where two names differ. */
const AROUND = 4;

/** Never between the two halves of a character. */
const boundary = (text: string, at: number) => (/[\udc00-\udfff]/.test(text.charAt(at)) ? at - 1 : at);

const endOf = (text: string) => text.slice(boundary(text, text.length - TAIL));

function plainSplit(title: string): TitleParts {
  if (title.length <= SHORT) return { head: title, tail: '', extension: '' };
  const dot = title.lastIndexOf('.');
  const name = dot > 0 && title.length - dot <= MAX_EXTENSION ? title.slice(0, dot) : title;
  const tail = endOf(name);
  return { head: name.slice(0, -tail.length), tail, extension: title.slice(name.length) };
}

function commonLength(a: string, b: string) {
  let length = 0;
  while (length < a.length && a[length] === b[length]) length++;
  return length;
}

/** The end of a name stays in view; where other tabs end alike, so does the word in which they differ. */
export function splitTabTitle(title: string, titles: readonly string[]): TitleParts {
  const parts = plainSplit(title);
  const name = parts.head + parts.tail;
  const alike = titles
    .filter(other => other !== title)
    .map(plainSplit)
    .filter(({ tail, extension }) => tail && tail === parts.tail && extension === parts.extension);
  const point = Math.max(0, ...alike.map(({ head, tail }) => commonLength(name, head + tail)));
  if (point < ALWAYS_SHOWN || point >= parts.head.length) return parts;

  const before = /[\p{L}\p{N}]*$/u.exec(name.slice(0, point))?.[0].length ?? 0;
  const after = /^[\p{L}\p{N}]*/u.exec(name.slice(point))?.[0].length ?? 0;
  const start = boundary(name, point - Math.min(before, AROUND));
  const end = boundary(name, point + clamp(after, before ? 0 : 1, AROUND));
  const rest = name.slice(end);
  const shownRest = rest.length > TAIL + 1 ? `…${endOf(rest)}` : rest;
  return { ...parts, head: name.slice(0, start), tail: name.slice(start, end) + shownRest };
}
