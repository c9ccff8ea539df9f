import { heaviest } from '../../../shared/heaviest';
import { type BodyLine, extentOf } from './decorateLines';
import { isItem } from './itemStart';
import { beginsSmall, endsSentence } from './sentences';

/** What most of a text has. */
export interface TextLook {
  size: number;
  /** From one baseline to the next, in text sizes. */
  pitch: number;
}

/** A few lines in a form say nothing, but one that goes on in the middle of a sentence tells as much as that many. */
const FEWEST = 4;

function isWithinSentence(before: BodyLine, line: BodyLine) {
  const [above, text] = [before, line].map(({ segments }) => segments.map(segment => segment.text).join(' ')) as [
    string,
    string,
  ];
  return beginsSmall(text) && !endsSentence(above) && !isItem(text);
}

export function textLook(pages: readonly (readonly BodyLine[])[]): TextLook {
  const sizes = new Map<number, number>();
  const pitches = new Map<number, number>();
  const add = (counts: Map<number, number>, value: number, weight: number) =>
    counts.set(value, (counts.get(value) ?? 0) + weight);
  for (const lines of pages) {
    const widest = Math.max(...lines.map(extentOf).map(([left, right]) => right - left));
    lines.forEach((line, index) => {
      const letters = line.segments.reduce((sum, { text }) => sum + text.length, 0);
      add(sizes, Math.round(line.size * 2) / 2, letters);
      const before = lines[index - 1];
      if (!before || Math.abs(before.size - line.size) > 0.1 || before.segments.length > 1) return;
      const [left, right] = extentOf(before);
      const pitch = Math.round(((before.y - line.y) / line.size) * 50) / 50;
      if (pitch <= 0.9 || pitch >= 2.9) return;
      // Lines of a text, and not those of a list or an address. Deeds leave room for what is added by hand.
      const length = (right - left) / line.size;
      const isSure = length > 10 && right - left > 0.75 * widest && isWithinSentence(before, line);
      if (isSure) add(pitches, pitch, length > 18 ? FEWEST : FEWEST / 2);
      else if (length > 18) add(pitches, pitch, 1);
    });
  }
  const pitch = heaviest(pitches);
  return { size: heaviest(sizes) ?? 11, pitch: pitch && (pitches.get(pitch) ?? 0) >= FEWEST ? pitch : 1.2 };
}
