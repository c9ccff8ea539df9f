import { inReadingOrder, turnedStretches } from '../../lines/fromRight';
import type { ComposedLine, PlacedLetter } from './composer';

/**
 * A line with Arabic or Hebrew was composed as if all of it were read the same way: here its letters come to their places,
 * from left to right. `by` moves what is read from the right.
 */
export function lineAsSeen<Line extends ComposedLine>(line: Line, fromRight: boolean, by: number): Line {
  const side = fromRight ? 'right' : 'left';
  const letters = line.letters.map(place => ({ ...place, text: place.letter.text }));
  const endOf = ({ along, letter }: PlacedLetter) => along + letter.width;
  for (const [start, end] of turnedStretches(letters, side)) {
    const part = letters.slice(start, end);
    const sum = Math.min(...part.map(({ along }) => along)) + Math.max(...part.map(endOf));
    for (const place of part) place.along = sum - endOf(place);
  }
  if (fromRight) for (const place of letters) place.along = by - endOf(place);
  const [start, end] = fromRight ? [by - line.end, by - line.start] : [line.start, line.end];
  return { ...line, start, end, letters: inReadingOrder(letters, side) };
}
