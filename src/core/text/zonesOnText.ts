import { boundsOf, isInRect, moveAlong, type Point, type Rect, unionOf } from '../document/geometry';
import { isBlank, SPACE_GAP } from './cells';
import { inkOfGlyph } from './inkOfGlyph';
import type { FragmentStyle, PageText, PlacedGlyph, ShownItem } from './pageText';
import { shownItems } from './shownItems';

/** How far the screen's letters may lie beside those of the page, in shares of the font size. */
const ASTRAY = 0.6;
/** The sine of the least angle at which text counts as slanting: scans are often a little askew. */
const SLANTING = 0.15;
/** What a zone covers, in shares of the font size above the baseline: its letters, and next to nothing of other lines. */
const [BELOW, ABOVE, ABOVE_ACCENTS] = [-0.22, 0.8, 0.95];

const SIGN = /^\p{P}+$/u;

/** From the first side of something to its last, along a line. */
interface Span {
  start: number;
  end: number;
}

interface Letter extends Span {
  box: Rect;
  size: number;
  /** A word may be meant without the comma that follows it. */
  isSign: boolean;
  /** What is seen of it: next to "T" a comma begins before the other ends. */
  ink: Span;
}

/**
 * The zones that lie exactly on the letters which a selection on the screen means; `quads` are its lines. The screen's
 * letters come from another font and are only near those of the page: a selection that ends near the end of a word
 * means that end.
 */
export function zonesOnText(text: PageText, quads: readonly Rect[]): Rect[] {
  const letters = Array.from(shownItems(text)).filter(([{ glyph }]) => glyph.text === '' || !isBlank(glyph.text));
  return quads.flatMap(quad => {
    const slanting = letters.filter(([{ glyph }, style]) => isSlantingIn(glyph, style, quad));
    if (slanting.length) return stepsAlong(slanting);
    return ([0, 1] as const).flatMap(axis => {
      const onLine = letters.filter(([{ glyph }, style]) => isOnLine(glyph, style, quad, axis));
      const lineLetters = onLine.map(([{ glyph }, style]) => letterOf(glyph, style, axis));
      const meant = meantLetters(wordsOf(lineLetters), { start: quad[axis], end: quad[axis + 2] as number });
      return meant.length ? [zoneOn(meant, lineLetters, axis)] : [];
    });
  });
}

/** The selected line is then the box around text at an angle, and much higher than its letters. */
function isSlantingIn({ place, width }: PlacedGlyph, { u, n, fs }: FragmentStyle, quad: Rect) {
  const middle = moveAlong(moveAlong(place, u, width / 2), n, 0.25 * fs);
  const size = Math.min(quad[2] - quad[0], quad[3] - quad[1]);
  return Math.min(Math.abs(u[0]), Math.abs(u[1])) > SLANTING && size > 1.2 * fs && isInRect(middle, quad);
}

/** One zone around slanting letters would cover half the page, and one for each would tell how wide it was. */
function stepsAlong(letters: readonly (readonly [ShownItem, FragmentStyle])[]): Rect[] {
  const pieces: { style: FragmentStyle; start: Point; length: number }[] = [];
  for (const [{ glyph }, style] of letters) {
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
    return Array.from({ length: count }, (_, step) => {
      const ends = [step, step + 1].map(end => moveAlong(start, u, (end * length) / count));
      return boundsOf(ends.flatMap(end => [moveAlong(end, n, BELOW * fs), moveAlong(end, n, ABOVE_ACCENTS * fs)]));
    });
  });
}

/** Whether it is written along this axis, with the middle of its height in the selected line. */
function isOnLine({ place }: PlacedGlyph, { u, n, fs }: FragmentStyle, quad: Rect, axis: 0 | 1) {
  const across = axis ? 0 : 1;
  const middle = place[across] + 0.25 * fs * n[across];
  return Math.abs(u[axis]) > Math.abs(u[across]) && middle > quad[across] && middle < (quad[across + 2] as number);
}

function boxOf({ text, place, width }: PlacedGlyph, { u, n, fs }: FragmentStyle): Rect {
  const above = /\p{Lu}\p{M}/u.test(text.normalize('NFD')) ? ABOVE_ACCENTS : ABOVE;
  const ends = [place, moveAlong(place, u, width)];
  return boundsOf(ends.flatMap(end => [moveAlong(end, n, BELOW * fs), moveAlong(end, n, above * fs)]));
}

function letterOf(glyph: PlacedGlyph, style: FragmentStyle, axis: 0 | 1): Letter {
  const box = boxOf(glyph, style);
  const { corner, along, up } = inkOfGlyph(glyph, style);
  const sides = [0, along[axis], up[axis], along[axis] + up[axis]].map(step => corner[axis] + step);
  const ink = { start: Math.min(...sides), end: Math.max(...sides) };
  return { start: box[axis], end: box[axis + 2] as number, box, size: style.fs, isSign: SIGN.test(glyph.text), ink };
}

/** Around letters of a line, and beside its other ones. */
function zoneOn(meant: readonly Letter[], line: readonly Letter[], axis: 0 | 1): Rect {
  const zone: [number, number, number, number] = [...meant.map(({ box }) => box).reduce(unionOf)];
  const [first, last] = [Math.min(...meant.map(middleOf)), Math.max(...meant.map(middleOf))];
  for (const letter of line) {
    const middle = middleOf(letter);
    if (middle < first) zone[axis] = Math.max(zone[axis], Math.min(letter.ink.end, first));
    else if (middle > last) zone[axis + 2] = Math.min(zone[axis + 2] as number, Math.max(letter.ink.start, last));
  }
  return zone;
}

function wordsOf(letters: Letter[]): (Span & { letters: Letter[] })[] {
  const words: (Span & { letters: Letter[] })[] = [];
  for (const letter of letters.sort((a, b) => a.start - b.start)) {
    const word = words.at(-1);
    const isSameWord = word?.letters[0]?.isSign === letter.isSign && letter.start - word.end < SPACE_GAP * letter.size;
    if (word && isSameWord) {
      word.letters.push(letter);
      word.end = Math.max(word.end, letter.end);
    } else words.push({ start: letter.start, end: letter.end, letters: [letter] });
  }
  return words;
}

const middleOf = ({ start, end }: Span) => (start + end) / 2;

function meantLetters(words: ReturnType<typeof wordsOf>, selected: Span): Letter[] {
  const meant = words.flatMap(({ start, end, letters }) => {
    const astray = Math.min(ASTRAY * (letters[0] as Letter).size, (end - start) / 2);
    if (selected.end < start + astray || selected.start > end - astray) return [];
    const first = selected.start < start + astray ? start : selected.start;
    const last = selected.end > end - astray ? end : selected.end;
    return letters.filter(letter => middleOf(letter) >= first && middleOf(letter) <= last);
  });
  if (meant.length) return meant;

  // A single sign may lie wholly beside its place.
  const distance = (span: Span) => Math.abs(middleOf(span) - middleOf(selected));
  const nearest = words.flatMap(word =>
    isShort(word, selected) ? [word] : word.letters.map(letter => ({ ...letter, letters: [letter] })),
  );
  const [found] = nearest.sort((a, b) => distance(a) - distance(b));
  return found && distance(found) < ASTRAY * (found.letters[0] as Letter).size ? found.letters : [];
}

const isShort = (word: Span, selected: Span) => word.end - word.start < 2 * (selected.end - selected.start);
