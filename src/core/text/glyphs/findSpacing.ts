// Letters that are set apart by their places, as in a title: most of their gaps are alike, and are none between words.
import { dot, vectorBetween } from '../../geometry/geometry';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { sameDirection } from '../fragmentStyle';
import { CELL_GAP, fontsWithSpaces } from '../lines/buildLines';
import { glyphEnd, SPACE_GAP, STEP_BACK } from '../lines/cells';
import type { FragmentStyle, PlacedGlyph, TextFragment } from '../pageText';

/** So many gaps tell how far the letters of a text stand apart, and fewer in a font that writes its spaces. */
const [LEAST_GAPS, LEAST_BESIDE_SPACES] = [3, 1];
/** In shares of the font size: less is no more than kerning. */
const LEAST = 0.05;
/** In the same shares: no letters stand further apart. */
const MOST = 1.5;

/** Tells the styles of such letters, and takes away the spaces that their gaps have passed for. */
export function findSpacing(fragments: readonly TextFragment[]) {
  let spaced: ReadonlySet<FontInfo> | undefined;
  function leastGaps({ style }: TextFragment) {
    spaced ??= fontsWithSpaces(fragments);
    return spaced.has(style.font) ? LEAST_BESIDE_SPACES : LEAST_GAPS;
  }
  for (let at = 0; at < fragments.length; ) {
    let end = at + 1;
    while (end < fragments.length && isOneText(fragments[end - 1] as TextFragment, fragments[end] as TextFragment))
      end++;
    const mayHave = end > at + 1 || mayBeApart(fragments[at] as TextFragment);
    const spacing = mayHave ? spacingOf(fragments.slice(at, end), leastGaps) : 0;
    if (spacing) for (let index = at; index < end; index++) setSpacing(fragments[index] as TextFragment, spacing);
    at = end;
  }
}

/** Nearly all text tells by these letters that it has none. */
const mayBeApart = ({ glyphs, style }: TextFragment) =>
  [0, 1, 2, glyphs.length - 2].some(at => {
    const [glyph, next] = [glyphs[at], glyphs[at + 1]];
    return glyph && next && gapBetween(glyph, next, style) > LEAST * style.fs;
  });

const gapBetween = (glyph: PlacedGlyph, next: PlacedGlyph, style: FragmentStyle) =>
  dot(vectorBetween(glyphEnd(glyph, style), next.origin), style.u);

/** Parts of what one operation shows, or letters with an operation for each. */
function isOneText(before: TextFragment, { op, stream, mcid, style, glyphs }: TextFragment) {
  if (before.stream !== stream) return false;
  if (before.op === op) return true;
  if (before.glyphs.length > 1 || glyphs.length > 1 || before.mcid !== mcid) return false;
  if (Math.abs(before.style.fs - style.fs) > 0.01 * style.fs || !sameDirection(before.style, style)) return false;
  const step = vectorBetween(glyphEnd(before.glyphs[0], before.style), glyphs[0].origin);
  // Untagged, two letters may be two cells of a table.
  const most = (mcid === undefined ? CELL_GAP : MOST) * style.fs;
  return (
    Math.abs(dot(step, style.n)) < 0.01 * style.fs &&
    dot(step, style.u) < most &&
    dot(step, style.u) > STEP_BACK * style.fs
  );
}

/** Two signs of one word, or of one number: « k = i » and « 5 h » tell nothing. */
const BESIDE = /^(?:\p{L}[\p{L}\p{N}.,)]|\p{N}[\p{N}.,)])$/u;

function spacingOf(fragments: readonly TextFragment[], leastGaps: (fragment: TextFragment) => number): number {
  const gaps: number[] = [];
  let last: PlacedGlyph | undefined;
  for (const { glyphs, style } of fragments) {
    for (const glyph of glyphs) {
      if (last && BESIDE.test(last.text.slice(-1) + glyph.text.charAt(0))) gaps.push(gapBetween(last, glyph, style));
      last = glyph;
    }
  }
  const [first] = fragments as [TextFragment];
  const { fs } = first.style;
  const spacing = gaps.sort((a, b) => a - b)[Math.floor(gaps.length / 2)] ?? 0;
  if (spacing < LEAST * fs || spacing > MOST * fs || gaps.length < leastGaps(first)) return 0;
  // Kerning changes them by less than a space.
  const alike = gaps.filter(gap => Math.abs(gap - spacing) < SPACE_GAP * fs);
  return 3 * alike.length > 2 * gaps.length ? spacing : 0;
}

function setSpacing({ cells, style }: TextFragment, spacing: number) {
  style.apart = spacing;
  for (let at = cells.length - 2; at > 0; at--) {
    const [before, next] = [cells[at - 1]?.glyph, cells[at + 1]?.glyph];
    if (cells[at]?.glyph || !before || !next) continue;
    if (gapBetween(before, next, style) < SPACE_GAP * style.fs) cells.splice(at, 1);
  }
}
