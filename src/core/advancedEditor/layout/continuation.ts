import type { AddedText } from '../../addedObjects/addedObject';
import { layoutTextObject } from '../../addedObjects/textLayout';
import type { Size } from '../../geometry/geometry';
import { FRAME_PADDING, type TextSpan, type TextStyle, textLineHeight } from '../../textStyle/textStyle';
import { breakText } from './wrapText';

/** A text that no longer fits on its page, upright as it is seen: from its left, and from its top down. */
export interface LeavingText {
  x: number;
  top: number;
  width: number;
  text: string;
  style: TextStyle;
  spans: readonly TextSpan[];
  /** In which it stands. */
  table?: LeavingTable;
  /** The line is never broken, however wide it is. */
  staysLine?: boolean | undefined;
}

/** From the top of its page. */
export interface LeavingTable {
  top: number;
  bottom: number;
}

export interface Margins {
  top: number;
  bottom: number;
}

/** All of a leaving text, or as much of it as fits on one page. */
export interface ContinuedText {
  /** The first continuation page is 0. */
  page: number;
  /** From its top. */
  top: number;
  height: number;
  text: string;
  spans: readonly TextSpan[];
  of: LeavingText;
}

const partOf = (spans: readonly TextSpan[], start: number, end: number) =>
  spans.flatMap(span => {
    const part = { ...span, start: Math.max(span.start, start) - start, end: Math.min(span.end, end) - start };
    return part.end > part.start ? [part] : [];
  });

const sum = (lengths: readonly number[]) => lengths.reduce((sum, length) => sum + length, 0);

/**
 * Puts texts on the pages after theirs. They keep their distances from the first one on each page. One that is longer than
 * a page goes on on the next, and so does a table.
 */
export function continueTexts(texts: readonly LeavingText[], { height }: Size, { top, bottom }: Margins) {
  const placed: ContinuedText[] = [];
  const limit = height - bottom;
  let page = -1;
  let first = 0;
  let place = top;
  let table: LeavingTable | undefined;
  function turn(from: number) {
    page++;
    first = from;
  }
  for (const of of [...texts].sort((a, b) => a.top - b.top || a.x - b.x)) {
    const text = of.staysLine ? of.text : breakText(of.text, of.width, of.style, of.spans);
    const { lines } = layoutTextObject(text, of.style, of.spans);
    const heights = lines.map(({ size }) => size * textLineHeight(of.style));
    const isBelow = (other: ContinuedText) =>
      other.page === page && other.of.x < of.x + of.width && of.x < other.of.x + other.of.width;
    const lowest = () => Math.max(-Infinity, ...placed.filter(isBelow).map(bottomAbove(of)));
    const begins = of.table && of.table !== table ? of.table : undefined;
    table = of.table;
    place = Math.max(top + of.top - first, lowest());
    if (begins) {
      // What is above it may have become longer.
      const least = place - of.top + begins.top;
      if (page < 0 || least + begins.bottom - begins.top > limit) turn(begins.top);
      else first = top + begins.top - least;
      place = top + of.top - first;
    } else if (page < 0 || place + sum(heights) > limit) {
      turn(of.top);
      place = top;
    }

    const texts = text.split('\n');
    let start = 0;
    for (let from = 0; from < texts.length; ) {
      if (from > 0) {
        turn(of.top);
        place = top;
      }
      let to = from + 1;
      while (to < texts.length && place + sum(heights.slice(from, to + 1)) <= limit) to++;
      const part = texts.slice(from, to).join('\n');
      const end = start + part.length;
      const spans = partOf(of.spans, start, end);
      placed.push({ page, top: place, height: sum(heights.slice(from, to)), text: part, spans, of });
      start = end + 1;
      from = to;
    }
  }
  return placed;
}

/** The rows of a table can be closer together than lines of text: what reaches a little into the next one pushes nothing. */
const bottomAbove =
  ({ table }: LeavingText) =>
  ({ top, height, of }: ContinuedText) =>
    top + height - (table && of.table === table ? of.style.size / 2 : 0);

/** For a page that begins at 0, 0. */
export const continuedObject = (
  { top, height, text, spans, of: { x, width, style } }: ContinuedText,
  page: Size,
  id: string,
): AddedText => ({
  kind: 'text',
  id,
  rect: [
    x - FRAME_PADDING,
    page.height - top - height - FRAME_PADDING,
    x + width + FRAME_PADDING,
    page.height - top + FRAME_PADDING,
  ],
  rotation: 0,
  text,
  style,
  ...(spans.length > 0 && { spans }),
});
