import { boundsOf, dot, moveAlong, type Point, type Rect, unionOf, vectorBetween } from '../../geometry/geometry';
import { sameDirection } from '../fragmentStyle';
import { inkOfGlyph } from '../glyphs/inkOfGlyph';
import { isBlank } from '../lines/cells';
import type { FragmentStyle, PageText, PlacedGlyph } from '../pageText';
import { shownItems } from '../shownItems';

/** What a zone covers, in shares of the font size above the baseline: its letters, and next to nothing of other lines. */
const [BELOW, ABOVE, ABOVE_ACCENTS] = [-0.22, 0.8, 0.95];

/** The sine of the least angle at which text counts as slanting: scans are often a little askew. */
const SLANTING = 0.15;
/** How far a zone at the end of slanting text may reach beyond it: less than a space is wide. In shares of the font size. */
const BEYOND = 0.2;
/** A wider gap may hold another text. In shares of the font size. */
const WIDEST_GAP = 1.5;
/** The copies that make a letter bold lie no further from it. In shares of the font size. */
const COPY = 0.15;

const SIGN = /^\p{P}+$/u;

/** From the first side of something to its last, along a line. */
export interface Span {
  start: number;
  end: number;
}

export interface InkedLetter extends Span {
  text: string;
  box: Rect;
  size: number;
  /** A word may be meant without the comma that follows it. */
  isSign: boolean;
  /** What is seen of it: next to "T" a comma begins before the other ends. */
  ink: Span;
}

export type StyledGlyph = readonly [glyph: PlacedGlyph, style: FragmentStyle];

/** What is no space. */
export const visibleLetters = (text: PageText) =>
  Array.from(shownItems(text), ([{ glyph }, style]): StyledGlyph => [glyph, style]).filter(
    ([{ text }]) => text === '' || !isBlank(text),
  );

export const isSlanting = ({ u }: FragmentStyle) => Math.min(Math.abs(u[0]), Math.abs(u[1])) > SLANTING;

/**
 * The zones that lie exactly on some letters of a page, which follow each other; `all` are those that it shows. Around
 * slanting letters, only `fine` ones keep off the words beside them: more of them, which lie on each other.
 */
export function zonesOnLetters(meant: readonly StyledGlyph[], all: readonly StyledGlyph[], fine: boolean): Rect[] {
  return piecesOf(meant).flatMap(piece => {
    const [[, style]] = piece;
    if (isSlanting(style)) return stepsAlong(piece, fine);
    const axis = Math.abs(style.u[0]) > Math.abs(style.u[1]) ? 0 : 1;
    const letters = piece.map(([glyph, style]) => letterOf(glyph, style, axis));
    const around = letters.map(({ box }) => box).reduce(unionOf);
    const own = new Set(piece.map(([glyph]) => glyph));
    const isCopy = (letter: InkedLetter) =>
      letters.some(({ text, start, size }) => text === letter.text && Math.abs(start - letter.start) < COPY * size);
    const others = all
      .filter(([glyph, style]) => !own.has(glyph) && isOnLine(glyph, style, around, axis))
      .map(([glyph, style]) => letterOf(glyph, style, axis))
      .filter(letter => !isCopy(letter));
    return [zoneOn(letters, others, axis)];
  });
}

/** Parts them where a line ends, and where another text may stand between them. */
function piecesOf(letters: readonly StyledGlyph[]) {
  const pieces: [StyledGlyph, ...StyledGlyph[]][] = [];
  for (const letter of letters) {
    const last = pieces.at(-1);
    const [before, { u, n, fs }] = last?.at(-1) ?? letter;
    const step = vectorBetween(before.place, letter[0].place);
    const gap = dot(step, u) - before.width;
    const goesOn = sameDirection(letter[1], last?.[0][1] ?? letter[1]) && Math.abs(dot(step, n)) < 0.5 * fs;
    if (last && goesOn && gap < WIDEST_GAP * fs && gap > -WIDEST_GAP * fs) last.push(letter);
    else pieces.push([letter]);
  }
  return pieces;
}

/** One zone around slanting letters would cover half the page, and one for each would tell how wide it was. */
export function stepsAlong(letters: readonly StyledGlyph[], fine = true): Rect[] {
  const pieces: { style: FragmentStyle; start: Point; length: number }[] = [];
  for (const [glyph, style] of letters) {
    const last = pieces.at(-1);
    const { u, n, fs } = style;
    const [x, y] = last ? [glyph.place[0] - last.start[0], glyph.place[1] - last.start[1]] : [0, 0];
    const [along, across] = [x * u[0] + y * u[1], x * n[0] + y * n[1]];
    const follows = last && Math.abs(across) < 0.1 * fs && along >= 0 && along < last.length + fs;
    if (follows) last.length = Math.max(last.length, along + glyph.width);
    else pieces.push({ style, start: glyph.place, length: glyph.width });
  }
  return pieces.flatMap(({ style: { u, n, fs }, start, length }) => {
    const count = Math.max(1, Math.round(length / fs));
    const reach = (ABOVE_ACCENTS - BELOW) * Math.abs(u[0] * u[1]);
    return Array.from({ length: count }, (_, step) => {
      const ends = [step, step + 1].map(end => moveAlong(start, u, (end * length) / count));
      const layers = fine && (step === 0 || step === count - 1) ? Math.ceil(reach / BEYOND) : 1;
      const heights = Array.from({ length: layers + 1 }, (_, at) => BELOW + (at * (ABOVE_ACCENTS - BELOW)) / layers);
      return heights.slice(1).map((top, layer) => {
        const sides = [heights[layer] as number, top];
        return boundsOf(ends.flatMap(end => sides.map(side => moveAlong(end, n, side * fs))));
      });
    }).flat();
  });
}

/** Whether it is written along this axis, with the middle of its height in the selected line. */
export function isOnLine({ place }: PlacedGlyph, { u, n, fs }: FragmentStyle, quad: Rect, axis: 0 | 1) {
  const across = axis ? 0 : 1;
  const middle = place[across] + 0.25 * fs * n[across];
  return Math.abs(u[axis]) > Math.abs(u[across]) && middle > quad[across] && middle < (quad[across + 2] as number);
}

function boxOf({ text, place, width }: PlacedGlyph, { u, n, fs }: FragmentStyle): Rect {
  const above = /\p{Lu}\p{M}/u.test(text.normalize('NFD')) ? ABOVE_ACCENTS : ABOVE;
  const ends = [place, moveAlong(place, u, width)];
  return boundsOf(ends.flatMap(end => [moveAlong(end, n, BELOW * fs), moveAlong(end, n, above * fs)]));
}

export function letterOf(glyph: PlacedGlyph, style: FragmentStyle, axis: 0 | 1): InkedLetter {
  const box = boxOf(glyph, style);
  const { corner, along, up } = inkOfGlyph(glyph, style);
  const sides = [0, along[axis], up[axis], along[axis] + up[axis]].map(step => corner[axis] + step);
  const ink = { start: Math.min(...sides), end: Math.max(...sides) };
  const { text } = glyph;
  return { start: box[axis], end: box[axis + 2] as number, text, box, size: style.fs, isSign: SIGN.test(text), ink };
}

/** Around letters of a line, and beside its other ones. */
export function zoneOn(meant: readonly InkedLetter[], line: readonly InkedLetter[], axis: 0 | 1): Rect {
  const zone: [number, number, number, number] = [...meant.map(({ box }) => box).reduce(unionOf)];
  const [first, last] = [Math.min(...meant.map(middleOf)), Math.max(...meant.map(middleOf))];
  for (const letter of line) {
    const middle = middleOf(letter);
    if (middle < first) zone[axis] = Math.max(zone[axis], Math.min(letter.ink.end, first));
    else if (middle > last) zone[axis + 2] = Math.min(zone[axis + 2] as number, Math.max(letter.ink.start, last));
  }
  return zone;
}

export const middleOf = ({ start, end }: Span) => (start + end) / 2;
