import { textWidth } from '../../addedObjects/textRuns';
import { styleAt } from '../../textStyle/textSpans';
import type { TextSpan, TextStyle } from '../../textStyle/textStyle';
import { breakText, lineWidth } from './wrapText';

/** A text as it is drawn in a box. */
export interface TextInLines {
  text: string;
  spans: readonly TextSpan[];
  /** Where words were cut that are wider than the box: positions in the text as it was typed. */
  cuts: readonly number[];
}

const letters = new Intl.Segmenter();

/** No line leaves the box, unless a single letter does. */
export function textInLines(typed: string, width: number, style: TextStyle, spans: readonly TextSpan[] = []) {
  const broken = breakText(typed, width, style, spans);
  const cuts: number[] = [];
  let start = 0;
  for (const line of broken.split('\n')) {
    if (width > 0 && /\S{2}/.test(line)) cuts.push(...cutsIn(line.trimEnd(), start, width, style, spans));
    start += line.length + 1;
  }
  if (!cuts.length) return { text: broken, spans, cuts };
  const parts = [0, ...cuts].map((from, at) => broken.slice(from, cuts[at]));
  const moved = spans.map(span => ({
    ...span,
    start: shownPosition({ cuts }, span.start),
    end: shownPosition({ cuts }, span.end - 1) + 1,
  }));
  return { text: parts.join('\n'), spans: moved, cuts } satisfies TextInLines;
}

function cutsIn(line: string, start: number, most: number, style: TextStyle, spans: readonly TextSpan[]) {
  const cuts: number[] = [];
  let reached = 0;
  // Most lines fit.
  if (lineWidth(line, start, style, spans) <= most) return cuts;
  for (const { segment, index } of letters.segment(line)) {
    const width = textWidth(segment, { ...style, ...styleAt(spans, start + index) });
    if (index && reached + width > most) {
      cuts.push(start + index);
      reached = 0;
    }
    reached += width;
  }
  return cuts;
}

/** Where a position of the typed text is in the drawn one. */
export const shownPosition = ({ cuts }: Pick<TextInLines, 'cuts'>, position: number) =>
  position + cuts.filter(cut => cut <= position).length;

/** And back. */
export const typedPosition = ({ cuts }: Pick<TextInLines, 'cuts'>, shown: number) =>
  shown - cuts.filter((cut, rank) => cut + rank < shown).length;
