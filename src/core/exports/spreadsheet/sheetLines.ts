import type { DocxLine, PdfWord } from '../pages/exportPage';
import { endOf } from '../pages/segments';
import { LABEL } from '../structure/paragraphs';
import { guttersOf } from './gutters';
import { groupLines, sizeOf } from './wordLines';
import { joinSegments, type WordSegment, wordSegments } from './wordSegments';

export interface SheetLine extends DocxLine {
  segments: WordSegment[];
  words: PdfWord[];
}

/** The lines of a page from its top down, each with what goes into one cell. */
export function sheetLines(words: readonly PdfWord[]): SheetLine[] {
  const found = groupLines(words);
  // Between drawn lines, nothing has to be guessed.
  const open = found.filter(line => !line.some(({ cell }) => cell));
  const gutters = guttersOf(withoutGaps(open.map(line => wordSegments(line, 'all'))));
  return withoutGaps(found.map(line => wordSegments(line, gutters))).flatMap((segments, index) => {
    const words = found[index] ?? [];
    const [first] = words;
    if (!first || !segments.length) return [];
    return [{ y: first.y, size: sizeOf(first), bold: false, segments: withLabel(segments), words }];
  });
}

/** In text sizes: the gaps of a justified line differ by less. */
const ALIKE = 0.15;

/**
 * Lines without the gaps that part no cells: those of a justified line are all alike, and the lines around write across. In
 * the last row of a table they may be alike too, but there the row above has the same.
 */
function withoutGaps(lines: readonly WordSegment[][]): WordSegment[][] {
  return lines.map((line, index) => {
    if (line.length < 3) return line;
    const around = [lines[index - 1] ?? [], lines[index + 1] ?? []];
    const joined: WordSegment[] = [];
    for (let start = 0; start < line.length; ) {
      let end = start + 1;
      while (end < line.length && line[end]?.cell === line[start]?.cell && isLikeFirst(line, start, end)) end++;
      const run = line.slice(start, end);
      const isText = run.length > 2 && isWrittenAcross(run, around);
      joined.push(isText ? joinSegments(run as [WordSegment, ...WordSegment[]]) : (run[0] as WordSegment));
      start += isText ? run.length : 1;
    }
    return joined;
  });
}

function isLikeFirst(line: readonly WordSegment[], start: number, at: number) {
  const [first, gap] = [gapBefore(line, start + 1), gapBefore(line, at)];
  return Math.abs(first.width - gap.width) < ALIKE * first.size;
}

function isWrittenAcross(run: readonly WordSegment[], around: readonly WordSegment[][]) {
  const middles = run.slice(1).map(({ x }, index) => x - gapBefore(run, index + 1).width / 2);
  const isMost = (isSo: (middle: number) => boolean) => 2 * middles.filter(isSo).length > middles.length;
  const isAcross = (line: readonly WordSegment[], at: number) => line.some(one => one.x < at && endOf(one) > at);
  const isFree = (line: readonly WordSegment[], at: number) =>
    line.some((one, index) => index > 0 && one.x > at && endOf(line[index - 1] as WordSegment) < at);
  return (
    isMost(middle => around.some(line => isAcross(line, middle))) &&
    !around.some(line => isMost(middle => isFree(line, middle)))
  );
}

function gapBefore(line: readonly WordSegment[], at: number) {
  const [before, next] = [line[at - 1], line[at]] as [WordSegment, WordSegment];
  return { width: next.x - endOf(before), size: next.size };
}

/** The sign of an item stays with its text. */
function withLabel(segments: WordSegment[]): WordSegment[] {
  const [label, text, ...others] = segments;
  return label && text && !others.length && label.cell === text.cell && LABEL.test(label.text) && /\p{L}/u.test(text.text)
    ? [joinSegments([label, text])]
    : segments;
}
