import type { Rect } from '../../geometry/geometry';
import { plainSigns } from '../../pdfFonts/plainSigns';
import type { Vocabulary } from './vocabulary';

/** The words of a page in the order of its text. Lists of numbers, since a long document has a million words. */
export interface PageWords {
  /** In the vocabulary. */
  texts: Uint32Array;
  /** Such as "Arial-Bold 12 pt", in the vocabulary. */
  styles: Uint32Array;
  /** In page space, four numbers for each word. */
  rects: Float32Array;
  /** The first word of each line. */
  lines: Uint32Array;
  /** Where each line stands on the page as it is seen: 0 is its upper edge, 1 its lower one. */
  heights: Float32Array;
  /** From this line on, the texts lie over the page: answers of fields, stamps and other comments. */
  linesOfPage: number;
  /** Where the lines of each of these begin, and where it lies. */
  overlays?: readonly Overlay[];
  /** Lines that are large or slanted, as those of a watermark. */
  outstanding: readonly number[];
  /** The file writes spaces. Elsewhere only gaps tell where a word ends, and in a justified text they deceive. */
  hasSpaces?: boolean;
  /** The size of its largest picture, in the vocabulary: a scan has the same one with texts and without. */
  picture?: number;
  /** The page has no words, and draws something. */
  isPicture?: boolean;
}

export interface Overlay {
  line: number;
  rect: Rect;
}

export const wordCount = ({ texts }: PageWords) => texts.length;

/** To a hundredth of a point. */
export function rectOfWord({ rects }: PageWords, word: number): Rect {
  const at = (side: number) => Math.round((rects[4 * word + side] as number) * 100) / 100;
  return [at(0), at(1), at(2), at(3)];
}

/** Where a line ends: the first word of the next one. */
export const endOfLine = ({ lines, texts }: PageWords, line: number) => lines[line + 1] ?? texts.length;

/** The last line that begins with this word or before it. */
export function lineOf({ lines }: PageWords, word: number): number {
  let [low, high] = [0, lines.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((lines[middle] as number) <= word) low = middle + 1;
    else high = middle;
  }
  return low - 1;
}

/** Takes the words of a page one after the other. A line without any leaves no trace. */
export function collectWords(vocabulary: Vocabulary, heightOf: (rect: Rect) => number) {
  const texts: number[] = [];
  const styles: number[] = [];
  const rects: number[] = [];
  const lines: number[] = [];
  const heights: number[] = [];
  const outstanding: number[] = [];
  const overlays: Overlay[] = [];
  let linesOfPage: number | undefined;
  let overlay: Rect | undefined;
  let isNewLine = true;
  let isOutstanding = false;

  return {
    newLine(stands = false) {
      isNewLine = true;
      isOutstanding = stands;
    },
    add(text: string, rect: Rect, style = '') {
      if (isNewLine) {
        if (isOutstanding) outstanding.push(lines.length);
        if (overlay) overlays.push({ line: lines.length, rect: overlay });
        overlay = undefined;
        lines.push(texts.length);
        heights.push(heightOf(rect));
        isNewLine = false;
      }
      // Word writes its bullets in fonts of signs, and other programs the same ones in any font.
      texts.push(vocabulary.idOf(plainSigns(text)));
      styles.push(vocabulary.idOf(style));
      rects.push(...rect);
    },
    /** What follows lies over the page. */
    endPage() {
      linesOfPage = lines.length;
      isNewLine = true;
    },
    /** What follows belongs to one comment or field. */
    newOverlay(rect: Rect) {
      overlay = rect;
      isNewLine = true;
    },
    finish: (): PageWords => ({
      texts: Uint32Array.from(texts),
      styles: Uint32Array.from(styles),
      rects: Float32Array.from(rects),
      lines: Uint32Array.from(lines),
      heights: Float32Array.from(heights),
      linesOfPage: linesOfPage ?? lines.length,
      outstanding,
      overlays,
    }),
  };
}
