// What is done to the letters of an added text while it is typed.
import { unlessEmpty } from '../../shared/compact';
import { applyRangeStyle, type StylePatch, styleAt } from '../textStyle/textSpans';
import type { TextSpan, TextStyle } from '../textStyle/textStyle';
import type { AddedText } from './addedObject';

export type SpanStyle = TextSpan['style'];
type Part = readonly [start: number, end: number];

const withSpans = ({ spans: _, ...object }: AddedText, spans: readonly TextSpan[]): AddedText => {
  const styled = unlessEmpty(spans);
  return { ...object, ...(styled && { spans: styled }) };
};

/** The number of a note that stands before a text goes with it. */
function firstReplaced(text: string, spans: readonly TextSpan[], [start, end]: Part): number {
  const isLevel = (at: number) => !styleAt(spans, at)?.script;
  if (isLevel(start) || /\S/.test(text.charAt(start - 1))) return start;
  for (let at = start; at < end; at++) if (isLevel(at) && text.charAt(at).trim()) return at;
  return start;
}

/** What is typed looks like what it replaces, else like the letter before it. Before a raised one, it stands on the line. */
function ownStyle({ text, spans = [] }: AddedText, [start, end]: Part): SpanStyle {
  const at = start < end ? firstReplaced(text, spans, [start, end]) : Math.max(0, start - 1);
  const { charSpacing, ...look } = styleAt(spans, at) ?? {};
  const { script, size: _, ...level } = look;
  const own: SpanStyle = script && end === 0 && text ? level : look;
  // A space is stretched where its line is justified: letters stand as close as those of the word before.
  const letter = /\s/.test(text.charAt(at)) ? text.slice(0, at).trimEnd().length - 1 : at;
  const spacing = letter === at ? charSpacing : styleAt(spans, letter)?.charSpacing;
  return spacing === undefined ? own : { ...own, charSpacing: spacing };
}

/** How the letters of a part look. */
export const styleOfPart = (object: AddedText, part: Part): TextStyle => ({
  ...object.style,
  ...ownStyle(object, part),
});

/** Puts a text in the place of another, in the style of its place unless another one is chosen. */
export function replaceLetters(object: AddedText, [start, end]: Part, added: string, chosen: SpanStyle = {}) {
  const { text, spans = [] } = object;
  const shift = added.length - (end - start);
  const kept = spans.flatMap(({ style, ...span }) =>
    [
      { start: span.start, end: Math.min(span.end, start), style },
      { start: Math.max(span.start, end) + shift, end: span.end + shift, style },
    ].filter(part => part.end > part.start),
  );
  const look = { ...ownStyle(object, [start, end]), ...chosen };
  const changed = { ...object, text: text.slice(0, start) + added + text.slice(end) };
  return withSpans(changed, applyRangeStyle(kept, start, start + added.length, look));
}

export const formatLetters = (object: AddedText, [start, end]: Part, patch: StylePatch<SpanStyle>) =>
  withSpans(object, applyRangeStyle(object.spans ?? [], start, end, patch));

/** Puts letters in the place of others, with looks of their own: what these don't name is as in that place. */
export const pasteLetters = (object: AddedText, part: Part, added: string, looks: readonly TextSpan[]) =>
  looks.reduce(
    (pasted, { start, end, style }) => {
      const own = Object.entries(style).map(([key, value]) => {
        const isUsual = JSON.stringify(value) === JSON.stringify(Reflect.get(object.style, key));
        return [key, isUsual ? undefined : value];
      });
      return formatLetters(pasted, [part[0] + start, part[0] + Math.min(end, added.length)], Object.fromEntries(own));
    },
    replaceLetters(object, part, added),
  );
