import { dot, type Point, vectorBetween } from '../../document/geometry';
import { joinLines } from '../../text/buildBlocks';
import { sameDirection } from '../../text/fragmentStyle';
import type { ShownText } from './shownText';

interface Line {
  texts: ShownText[];
  origin: Point;
  end: Point;
  style: ShownText['style'];
}

/** In font sizes: how far a text may begin before and after the end of the one before it in its line. */
const [STEP_BACK, GAP] = [1, 1.6];

/** The paragraph of each text that shows something. They come in the order of the content. */
export function paragraphsOf(texts: readonly ShownText[]): Map<ShownText, number> {
  const lines: Line[] = [];
  for (const text of texts) {
    const line = lines.at(-1);
    if (line && goesOn(line, text)) {
      line.texts.push(text);
      line.end = text.end;
    } else lines.push({ texts: [text], origin: text.origin, end: text.end, style: text.style });
  }
  const numbers = new Map<ShownText, number>();
  for (const [number, block] of joinLines(lines, lookOf).entries())
    for (const line of block) for (const text of line.texts) numbers.set(text, number);
  return numbers;
}

function goesOn({ end, style }: Line, text: ShownText) {
  const { u, n, fs } = style;
  const step = vectorBetween(end, text.origin);
  const along = dot(step, u);
  const ratio = text.style.fs / fs;
  const isNear = Math.abs(dot(step, n)) < 0.35 * fs && along > -STEP_BACK * fs && along < GAP * fs;
  // Office programs raise letters of 58 % of the size.
  return isNear && ratio > 0.55 && ratio < 1.6 && sameDirection(style, text.style);
}

/** That of most of its letters. */
function lookOf({ texts: [first, ...others] }: Line) {
  if (!first || others.every(text => text.look === first.look)) return first?.look ?? '';
  const counts = new Map<string, number>();
  for (const { look, chars } of [first, ...others]) counts.set(look, (counts.get(look) ?? 0) + chars);
  return [...counts].reduce((most, look) => (look[1] > most[1] ? look : most))[0];
}
