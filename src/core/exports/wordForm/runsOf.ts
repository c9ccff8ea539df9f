import { centerOf, dot, isInRect, type Rect, vectorBetween } from '../../geometry/geometry';
import { standardFont, standardTextWidth } from '../../pdfFonts/standardFonts';
import { boundsOfGlyphs } from '../../text/boundsOfGlyphs';
import type { FragmentLine } from '../../text/lines/buildLines';
import { isBlank } from '../../text/lines/cells';
import { lookOf, riseOf } from '../../text/lines/flow';
import { lineWidth } from '../../text/lines/lineWidth';
import type { TextCell } from '../../text/pageText';
import { hexColor, windowsFontName, windowsFontOf } from '../pages/windowsLook';
import type { FormRun } from './wordFormPage';

/** From this share of the text size on, a gap is more than one between words. */
const WIDE_GAP = 0.6;
/** Of a space that only a gap stands for, in shares of the text size. */
const NARROW_SPACE = 0.27;
/** By more, letters are stretched. */
const MOST_SPACED = 0.08;
/** What the standard fonts can write for sure. */
const PLAIN_TEXT = /^[ -~\xa0-\xff’“”–—•…€œŒ]*$/;

type Look = Omit<FormRun, 'text' | 'spacing' | 'stretch'>;

interface Piece {
  look: Look;
  text: string;
  start: number;
  /** In points: how long it is in Word without any space between its letters. */
  natural: number;
  isGap: boolean;
}

/** `ticks` are boxes that take the place of printed ones; `unit` tells how many points one of the page is. */
export function runsOf(line: FragmentLine, unit: number, ticks: readonly Rect[]): FormRun[] {
  const cells = line.cells.slice(0, line.cells.findLastIndex(({ text }) => !isBlank(text)) + 1);
  const placeOf = ({ glyph }: TextCell) => glyph && dot(vectorBetween(line.origin, glyph.origin), line.style.u);
  const end = lineWidth(line);
  const pieces: Piece[] = [];
  let at = 0;
  let look: Look | undefined;
  for (const [index, cell] of cells.entries()) {
    const { glyph, run } = cell;
    // In Word, a tab would lead elsewhere.
    const isTick = isBoxUnder(ticks, cell);
    const text = isTick ? ' ' : cell.text.replace(/\s/g, ' ');
    at = placeOf(cell) ?? at;
    const next = cells.slice(index + 1, index + 4).find(({ glyph }) => glyph);
    const isGap = isTick || (isBlank(text) && !!next && (placeOf(next) ?? at) - at > WIDE_GAP * run.style.fs);
    if (!look || run !== cells[index - 1]?.run) look = lookAs(cell, line, unit);
    const ems =
      glyph && !isTick ? (glyph.width * 100) / (run.style.tz || 100) / run.style.fs : text.length * NARROW_SPACE;
    const natural = ems * look.size;
    const last = pieces.at(-1);
    // A space looks like what stands before it.
    if (last && !isGap && !last.isGap && (isBlank(text) || isSame(last.look, look))) {
      last.text += text;
      last.natural += natural;
    } else pieces.push({ look, text, start: at, natural, isGap });
    at += glyph?.width ?? 0;
  }
  return pieces.flatMap(({ look, text, start, natural, isGap }, index) => {
    const room = ((pieces[index + 1]?.start ?? end) - start) * unit;
    if (!text) return [];
    const own = standardWidth(text, look) ?? natural;
    const stretch = room / own;
    // Letters that are much narrower in the page's font would lie over each other.
    return !isGap && Math.abs(stretch - 1) > MOST_SPACED
      ? { ...look, text, spacing: 0, stretch }
      : { ...look, text, spacing: (room - own) / text.length, stretch: 1 };
  });
}

/** Any line of a paragraph may begin further to the right. */
export const gapBefore = ([first]: readonly FormRun[], room: number): FormRun[] =>
  first ? [{ ...first, text: ' ', stretch: 1, spacing: room - NARROW_SPACE * first.size }] : [];

/** Undefined for a font of which only the file knows how wide it is. */
function standardWidth(text: string, { font, family, bold, italic, size }: Look): number | undefined {
  const isStandard = font === windowsFontName('', family) && PLAIN_TEXT.test(text);
  return isStandard ? standardTextWidth(standardFont({ family, bold, italic }), text, size) : undefined;
}

function isBoxUnder(ticks: readonly Rect[], { text, glyph, run }: TextCell) {
  if (!glyph || !ticks.length || /[\p{L}\p{N}\s]/u.test(text)) return false;
  const middle = centerOf(boundsOfGlyphs([glyph], run.style));
  return ticks.some(tick => isInRect(middle, tick));
}

const isSame = (a: Look, b: Look) => String(Object.values(a)) === String(Object.values(b));

function lookAs(cell: TextCell, line: FragmentLine, unit: number): Look {
  const { style } = cell.run;
  const { family, bold, italic, color } = lookOf(style);
  return {
    font: windowsFontOf(style.font),
    family,
    // Word knows halves of points.
    size: Math.max(Math.round(style.fs * unit * 2) / 2, 1),
    bold,
    italic,
    color: hexColor(color),
    rise: riseOf(cell, line) * unit,
  };
}
