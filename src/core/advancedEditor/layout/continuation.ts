import type { AddedText } from '../../addedObjects/addedObject';
import { layoutTextObject } from '../../addedObjects/textLayout';
import { FRAME_PADDING, type TextSpan, type TextStyle, textLineHeight } from '../../addedObjects/textStyle';
import type { Size } from '../../document/geometry';
import { breakText } from './wrapText';

/** A text that no longer fits on its page, upright as it is seen: from its left, and from its top down. */
export interface LeavingText {
  x: number;
  top: number;
  width: number;
  text: string;
  style: TextStyle;
  spans: readonly TextSpan[];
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
 * a page goes on on the next.
 */
export function continueTexts(texts: readonly LeavingText[], { height }: Size, { top, bottom }: Margins) {
  const placed: ContinuedText[] = [];
  let page = -1;
  let first = 0;
  let place = top;
  function turn(of: LeavingText) {
    page++;
    first = of.top;
    place = top;
  }
  for (const of of [...texts].sort((a, b) => a.top - b.top || a.x - b.x)) {
    const text = breakText(of.text, of.width, of.style, of.spans);
    const { lines } = layoutTextObject(text, of.style, of.spans);
    const heights = lines.map(({ size }) => size * textLineHeight(of.style));
    const above = placed.filter(
      other => other.page === page && other.of.x < of.x + of.width && of.x < other.of.x + other.of.width,
    );
    place = Math.max(top + of.top - first, ...above.map(other => other.top + other.height));
    if (page < 0 || place + sum(heights) > height - bottom) turn(of);

    const texts = text.split('\n');
    let start = 0;
    for (let from = 0; from < texts.length; ) {
      if (from > 0) turn(of);
      let to = from + 1;
      while (to < texts.length && place + sum(heights.slice(from, to + 1)) <= height - bottom) to++;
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
