import type { GrayImage } from '../../../../core/ocr/picture/grayImage';
import { type InkMask, type InkTone, inkIn, inkToneIn } from '../../../../core/ocr/picture/ink';
import { surround } from '../../../../core/ocr/picture/pixelBox';
import type { ReadLine } from '../../../../core/ocr/reading/groupLines';
import { MIN_CONFIDENCE, meanConfidence } from '../../../../core/ocr/reading/recognizeText';
import { least } from '../../../../shared/least';

export interface InkedLine extends ReadLine {
  text: string;
  /** The words that are compared with fonts: some tell as much as all. */
  sample: ReadLine['words'];
  /** The ink of the sample. */
  mask: InkMask;
}

/** A paragraph with what is drawn of it. */
export interface InkedBlock {
  /** The paragraph's rank among all that were read on the page. */
  number: number;
  lines: readonly InkedLine[];
  longest: InkedLine;
  tone: InkTone;
  /** How many letters and digits it has. */
  letters: number;
}

const LETTERS_IN_SAMPLE = 30;
/** Less is what the engine reads in photographs and in the grain of empty paper. */
const LEAST_CONTRAST = 40;

export function inkedBlocks(image: GrayImage, groups: readonly (readonly ReadLine[])[]): InkedBlock[] {
  return groups.flatMap((group, number) => {
    const tone = inkToneIn(image, surround(group.map(boxOf)));
    const lines = group.map((line): InkedLine => {
      const sample = sampleOf(line.words);
      const mask = inkIn(image, boxOf({ words: sample }), tone);
      return { ...line, text: line.words.map(({ text }) => text).join(' '), sample, mask };
    });
    const letters = lines.flatMap(({ text }) => text.match(/[\p{L}\p{N}]/gu) ?? []).length;
    const longest = least(lines, ({ text }) => -text.length);
    const words = lines.flatMap(line => line.words);
    const isText = tone.contrast >= LEAST_CONTRAST && meanConfidence(words) >= MIN_CONFIDENCE;
    // A single letter is a fragment of a logo, or a sign.
    return longest && isText && letters > 1 ? [{ number, lines, longest, tone, letters }] : [];
  });
}

/** From the end of the line: a paragraph may begin in bold. */
function sampleOf(words: ReadLine['words']) {
  let [first, letters] = [words.length, 0];
  while (first > 0 && letters < LETTERS_IN_SAMPLE) letters += words[--first]?.text.length ?? 0;
  return words.slice(first);
}

export const boxOf = ({ words }: Pick<ReadLine, 'words'>) => surround(words.map(({ bbox }) => bbox));

/** How far down the baseline is at a place. */
export function baseAt({ baseline: { x0, y0, x1, y1 } }: Pick<ReadLine, 'baseline'>, x: number): number {
  return y0 + ((x - x0) * (y1 - y0)) / (x1 - x0 || 1);
}
