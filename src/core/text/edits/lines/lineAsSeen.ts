import { inReadingOrder, type Side, turnedStretches } from '../../lines/readingOrder';
import type { ComposedLine, PlacedLetter } from './composer';

/**
 * A line with Arabic or Hebrew was composed as if all of it were read the same way: here its letters come to their places,
 * from left to right. It will stand from `left` on.
 */
export function lineAsSeen<Line extends ComposedLine>(line: Line, side: Side, left: number): Line {
  const letters = line.letters.map(place => ({ ...place, text: place.letter.text }));
  const endOf = ({ along, letter }: PlacedLetter) => along + letter.width;
  for (const [start, end] of turnedStretches(letters, side)) {
    const part = letters.slice(start, end);
    const sum = Math.min(...part.map(({ along }) => along)) + Math.max(...part.map(endOf));
    for (const place of part) place.along = sum - endOf(place);
  }
  if (side === 'right') for (const place of letters) place.along = line.start + line.end - endOf(place);
  for (const place of letters) place.along += left - line.start;
  return { ...line, start: left, end: left + line.end - line.start, letters: inReadingOrder(letters, side) };
}
