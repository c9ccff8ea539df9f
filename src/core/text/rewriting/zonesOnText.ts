import { isInRect, moveAlong, type Rect } from '../../geometry/geometry';
import { SPACE_GAP } from '../lines/cells';
import type { FragmentStyle, PageText, PlacedGlyph } from '../pageText';
import {
  type InkedLetter,
  isOnLine,
  isSlanting,
  letterOf,
  middleOf,
  type Span,
  stepsAlong,
  visibleLetters,
  zoneOn,
} from './zonesOnLetters';

/** How far the screen's letters may lie beside those of the page, in shares of the font size. */
const ASTRAY = 0.6;

/**
 * The zones that lie exactly on the letters which a selection on the screen means; `quads` are its lines. The screen's
 * letters come from another font and are only near those of the page: a selection that ends near the end of a word
 * means that end.
 */
export function zonesOnText(text: PageText, quads: readonly Rect[]): Rect[] {
  const letters = visibleLetters(text);
  return quads.flatMap(quad => {
    const slanting = letters.filter(([glyph, style]) => isSlantingIn(glyph, style, quad));
    if (slanting.length) return stepsAlong(slanting);
    return ([0, 1] as const).flatMap(axis => {
      const onLine = letters.filter(([glyph, style]) => isOnLine(glyph, style, quad, axis));
      const lineLetters = onLine.map(([glyph, style]) => letterOf(glyph, style, axis));
      const meant = meantLetters(wordsOf(lineLetters), { start: quad[axis], end: quad[axis + 2] as number });
      return meant.length ? [zoneOn(meant, lineLetters, axis)] : [];
    });
  });
}

/** The selected line is then the box around text at an angle, and much higher than its letters. */
function isSlantingIn({ place, width }: PlacedGlyph, style: FragmentStyle, quad: Rect) {
  const { u, n, fs } = style;
  const middle = moveAlong(moveAlong(place, u, width / 2), n, 0.25 * fs);
  const size = Math.min(quad[2] - quad[0], quad[3] - quad[1]);
  return isSlanting(style) && size > 1.2 * fs && isInRect(middle, quad);
}

function wordsOf(letters: InkedLetter[]): (Span & { letters: InkedLetter[] })[] {
  const words: (Span & { letters: InkedLetter[] })[] = [];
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

function meantLetters(words: ReturnType<typeof wordsOf>, selected: Span): InkedLetter[] {
  const meant = words.flatMap(({ start, end, letters }) => {
    const astray = Math.min(ASTRAY * (letters[0] as InkedLetter).size, (end - start) / 2);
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
  return found && distance(found) < ASTRAY * (found.letters[0] as InkedLetter).size ? found.letters : [];
}

const isShort = (word: Span, selected: Span) => word.end - word.start < 2 * (selected.end - selected.start);
