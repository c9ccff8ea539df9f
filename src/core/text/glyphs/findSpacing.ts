// Letters that are set apart by their places, as in a title: most of their gaps are alike, and are none between words.
import { dot, vectorBetween } from '../../geometry/geometry';
import { sameDirection } from '../fragmentStyle';
import { glyphEnd, SPACE_GAP, STEP_BACK } from '../lines/cells';
import type { PlacedGlyph, TextFragment } from '../pageText';

/** So many gaps tell how far the letters of a text stand apart. */
const LEAST_GAPS = 3;
/** In shares of the font size: less is no more than kerning. */
const LEAST = 0.05;
/** In the same shares: by how much programs round them. */
const ALIKE = 0.04;
/** In the same shares: wider gaps may lead from cell to cell, unless one text has them all, where no gap is as wide as the last. */
const [MOST_OF_CELLS, MOST] = [0.35, 1.5];

/** Tells the styles of such letters, and takes away the spaces that their gaps have passed for. */
export function findSpacing(fragments: readonly TextFragment[]) {
  for (let at = 0; at < fragments.length; ) {
    let end = at + 1;
    while (end < fragments.length && isOneText(fragments[end - 1] as TextFragment, fragments[end] as TextFragment))
      end++;
    const mayHave = end > at + 1 || fragments[at]?.cells.some(({ glyph }) => !glyph);
    const spacing = mayHave ? spacingOf(fragments.slice(at, end)) : 0;
    if (spacing) for (let index = at; index < end; index++) setSpacing(fragments[index] as TextFragment, spacing);
    at = end;
  }
}

/** Parts of what one operation shows, or letters with an operation for each. */
function isOneText(before: TextFragment, { op, stream, mcid, style, glyphs }: TextFragment) {
  if (before.stream !== stream) return false;
  if (before.op === op) return true;
  if (before.glyphs.length > 1 || glyphs.length > 1 || before.mcid !== mcid) return false;
  if (Math.abs(before.style.fs - style.fs) > 0.01 * style.fs || !sameDirection(before.style, style)) return false;
  const step = vectorBetween(glyphEnd(before.glyphs[0], before.style), glyphs[0].origin);
  const most = (mcid === undefined ? MOST_OF_CELLS : MOST) * style.fs;
  return (
    Math.abs(dot(step, style.n)) < 0.01 * style.fs &&
    dot(step, style.u) < most &&
    dot(step, style.u) > STEP_BACK * style.fs
  );
}

/** Dots lead from a name to its page. */
const LETTER = /[\p{L}\p{N}]/u;

function spacingOf(fragments: readonly TextFragment[]): number {
  const gaps: number[] = [];
  let last: PlacedGlyph | undefined;
  for (const { glyphs, style } of fragments) {
    for (const glyph of glyphs) {
      const isLetter = LETTER.test(glyph.text);
      if (last && isLetter) gaps.push(dot(vectorBetween(glyphEnd(last, style), glyph.origin), style.u));
      last = isLetter ? glyph : undefined;
    }
  }
  const { fs } = (fragments[0] as TextFragment).style;
  const spacing = gaps.sort((a, b) => a - b)[Math.floor(gaps.length / 2)] ?? 0;
  if (gaps.length < LEAST_GAPS || spacing < LEAST * fs || spacing > MOST * fs) return 0;
  return 2 * gaps.filter(gap => Math.abs(gap - spacing) < ALIKE * fs).length > gaps.length ? spacing : 0;
}

function setSpacing({ cells, style }: TextFragment, spacing: number) {
  style.apart = spacing;
  for (let at = cells.length - 2; at > 0; at--) {
    const [before, next] = [cells[at - 1]?.glyph, cells[at + 1]?.glyph];
    if (cells[at]?.glyph || !before || !next) continue;
    if (dot(vectorBetween(glyphEnd(before, style), next.origin), style.u) < SPACE_GAP * style.fs) cells.splice(at, 1);
  }
}
