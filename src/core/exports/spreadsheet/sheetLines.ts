import { heaviest } from '../../../shared/heaviest';
import type { DocxLine, PdfWord } from '../pages/exportPage';
import { parseNumber } from '../pages/parseNumber';
import { endOf } from '../pages/segments';
import type { BodyLine } from '../structure/decorateLines';
import { LABEL } from '../structure/paragraphs';
import { joinCutTexts } from './cutTexts';
import { guttersOf } from './gutters';
import { joinCentred } from './joinCentred';
import { groupLines, sizeOf } from './wordLines';
import { areAmounts, joinSegments, type WordSegment, wordSegments } from './wordSegments';

export interface SheetLine extends DocxLine, Pick<BodyLine, 'reach'> {
  segments: WordSegment[];
  words: PdfWord[];
}

/** The lines of a page from its top down, each with what goes into one cell. */
export function sheetLines(words: readonly PdfWord[]): SheetLine[] {
  const found = groupLines(words);
  // Between drawn lines, nothing has to be guessed.
  const open = found.filter(line => !line.some(({ cell }) => cell));
  const gutters = guttersOf(withoutGaps(open.map(line => wordSegments(line, 'all'))));
  const textSize = heaviest(words.map(word => [sizeOf(word), word.text.length] as const)) ?? 0;
  const lines = withoutGaps(found.map(line => wordSegments(line, gutters))).flatMap((segments, index): SheetLine[] => {
    const words = found[index] ?? [];
    const [first] = words;
    if (!first || !segments.length) return [];
    return [{ y: first.y, size: sizeOf(first), bold: false, segments, words }];
  });
  return joinCentred(joinCutTexts(lines)).map(line => ({ ...line, segments: withLabel(line.segments, textSize) }));
}

/**
 * In text sizes: narrower gaps may be those of a text, and the gaps of a justified line differ by less than the second and are
 * no wider than the third.
 */
const [TEXT_GAP, ALIKE, WIDEST] = [1.5, 0.15, 4];

/**
 * Lines without the gaps of a text: narrow ones, and those of a justified line, which are all alike. The lines around write
 * across them. Rows of a table may have such gaps too, but there these stand below each other.
 */
function withoutGaps(lines: readonly WordSegment[][]): WordSegment[][] {
  return lines.map((line, index) => {
    if (line.length < 2) return line;
    const gaps = line.slice(1).map((next, at) => gapBetween(line[at] as WordSegment, next));
    const isText = gaps.map(gap => !!gap && gap.width < TEXT_GAP * gap.size && isWrittenAcross([gap], lines, index));
    for (let start = 0; start < gaps.length; ) {
      let end = start + 1;
      while (end < gaps.length && areAlike(gaps[start], gaps[end])) end++;
      const alike = gaps.slice(start, end).flatMap(gap => gap ?? []);
      if (alike.length > 1 && isWrittenAcross(alike, lines, index)) isText.fill(true, start, end);
      start = end;
    }
    const parts: [WordSegment, ...WordSegment[]][] = [];
    for (const [at, segment] of line.entries()) {
      if (isText[at - 1]) parts.at(-1)?.push(segment);
      else parts.push([segment]);
    }
    return parts.map(joinSegments);
  });
}

interface Gap {
  middle: number;
  width: number;
  size: number;
  isBetweenNumbers: boolean;
}

/** None is between two cells. */
function gapBetween(before: WordSegment, next: WordSegment): Gap | undefined {
  const width = next.x - endOf(before);
  if (before.cell !== next.cell || areAmounts(before.text, next.text)) return undefined;
  const isBetweenNumbers = [before, next].every(({ text }) => !!parseNumber(text));
  return { middle: next.x - width / 2, width, size: next.size, isBetweenNumbers };
}

const areAlike = (a: Gap | undefined, b: Gap | undefined) =>
  !!a && !!b && a.width < WIDEST * a.size && Math.abs(a.width - b.width) < ALIKE * a.size;

/** How many lines the other columns of a page may have between two of this one. */
const MOST_BETWEEN = 4;

function isWrittenAcross(gaps: readonly Gap[], lines: readonly WordSegment[][], index: number) {
  const isMost = (isSo: (gap: Gap) => boolean) => 2 * gaps.filter(isSo).length > gaps.length;
  // An amount or a day may reach into the gap between two headings.
  const isAcross = (line: readonly WordSegment[] = []) =>
    isMost(({ middle, width }) =>
      line.some(one => {
        const room = /\d/.test(one.text) && !/\p{L}/u.test(one.text) ? width / 2 : 0;
        return one.x < middle - room && endOf(one) > middle + room;
      }),
    );
  const isFree = (line: readonly WordSegment[] = []) =>
    isMost(({ middle, width }) =>
      line.some(
        (one, at) => at > 0 && one.x > middle - width / 2 && endOf(line[at - 1] as WordSegment) < middle + width / 2,
      ),
    );
  // Other lines tell nothing, such as those of the column beside this one.
  const tells = (line: readonly WordSegment[]) => isAcross(line) || isFree(line);
  const above = lines
    .slice(Math.max(0, index - MOST_BETWEEN), index)
    .filter(tells)
    .reverse();
  const below = lines.slice(index + 1, index + 1 + MOST_BETWEEN).filter(tells);
  // "5" beside "11,31 €" below "2 500" beside "373,21 €": the longer price reaches into the gap, and still leaves one free.
  if (gaps.every(gap => gap.isBetweenNumbers) && [above, below].some(([nearest]) => isFree(nearest))) return false;
  return (
    [above, below].some(([nearest]) => isAcross(nearest)) &&
    ![above, below].some(([nearest, next]) => isFree(nearest) && !isAcross(next))
  );
}

/** Letters of a symbol font, as which many files write the bullets of a list. */
const SYMBOL = /^[\ue000-\uf8ff]$/;

const NOTE = /^(?:\d{1,3}|[*†‡§]{1,3})$/;

/** The sign of an item, or of a note in small letters, stays with its text. */
function withLabel(segments: WordSegment[], textSize: number): WordSegment[] {
  const [label, text, ...others] = segments;
  if (!label || !text || others.length || label.cell !== text.cell || !/\p{L}/u.test(text.text)) return segments;
  const isNote = text.size < textSize && NOTE.test(label.text) && text.x - endOf(label) < TEXT_GAP * text.size;
  return isNote || LABEL.test(label.text) || SYMBOL.test(label.text) ? [joinSegments([label, text])] : segments;
}

/** A line of text, which is no row. */
export function withoutNarrowGaps(line: SheetLine): SheetLine {
  const segments: WordSegment[] = [];
  for (const segment of line.segments) {
    const last = segments.at(-1);
    if (last && segment.x - endOf(last) < TEXT_GAP * segment.size && !areAmounts(last.text, segment.text))
      segments.splice(-1, 1, joinSegments([last, segment]));
    else segments.push(segment);
  }
  return { ...line, segments };
}
