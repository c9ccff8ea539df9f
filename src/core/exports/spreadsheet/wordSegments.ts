import { isRaised, raisedBeside, raisedDigits } from '../../text/raisedDigits';
import type { DocxSegment, HexColor, PdfWord } from '../pages/exportPage';
import { endOf } from '../pages/segments';
import type { Gutter } from './gutters';
import { sizeOf } from './wordLines';

/** What of a line goes into one cell. */
export interface WordSegment extends DocxSegment {
  size: number;
  color?: HexColor | undefined;
  bold?: boolean | undefined;
  link?: string | undefined;
  fill?: HexColor | undefined;
}

/** In text sizes. The second is enough before a word that may start a cell. */
const [SPACE, CELL_GAP] = [0.15, 0.5];

/** What ends a line below a table, such as “Net à payer TTC 1 284,50 €”. It may stand as near to its name as a word. */
const SUM = /^[-−]?\d[\d\s.,]*,\d\d\s?€\s*$/;

/** Between two amounts without a written space, a column ends. */
export const areAmounts = (before = '', next: string) =>
  /\d(?:[.,]\d\d|\s?[€%])\s*$/.test(before) && /^[-−(]?\d/.test(next);

/**
 * Cuts a line at its large gaps, and where dots lead to a number. Cells may also stand as near to each other as words:
 * then the lines around tell, by the gutters that they have in common. With "all", each gap counts that may be one.
 */
export function wordSegments(line: readonly PdfWord[], gutters: readonly Gutter[] | 'all' = []): WordSegment[] {
  const isInGutter = (left: number, right: number, isText: boolean) =>
    gutters === 'all' ||
    gutters.some(gutter => {
      // The words of a text stand in the gutter themselves.
      const isWithin = isText && left > gutter.left && right < gutter.right;
      return gutter.left < right && gutter.right > left && !isWithin;
    });
  const segments: WordSegment[] = [];
  const isSumAfter = (name = '', at: number) =>
    /\p{L}\s*$/u.test(name) && SUM.test(line.slice(at).reduce((text, word) => text + word.text, ''));
  for (const [at, word] of line.entries()) {
    const { x, width, color, bold, link, fill, startsCell, cell } = word;
    const text = withRaisedDigits(line, at);
    const size = sizeOf(word);
    const last = segments.at(-1);
    const gap = last ? x - endOf(last) : Infinity;
    // The spaces of a recognised text are uneven: between two words without figures, only other lines tell of a cell.
    const before = line[at - 1]?.text ?? '';
    const isText = (word.isRead || before.endsWith(' ')) && !/\d/.test(before + text);
    const isApart =
      gap > Math.max(size, last?.size ?? 0) ||
      last?.cell !== cell ||
      (startsCell &&
        ((gap > CELL_GAP * size && !isText) ||
          (gap > SPACE * size &&
            (isInGutter(x - gap, x, isText) || isSumAfter(last?.text, at) || areAmounts(last?.text, text)))));
    if (!last || isApart) {
      segments.push({ text, x, width, size, color, bold, link, fill, ...(cell && { cell }) });
      continue;
    }
    addTo(last, { text, x, width, size, bold, link, fill }, gap > SPACE * size ? ' ' : '');
  }
  return segments
    .map(segment => ({ ...segment, text: segment.text.replace(/\s+/g, ' ').trim() }))
    .flatMap(cutAtLeader)
    .filter(({ text }) => text);
}

/** In text sizes: the number of a note stands as near to its text. */
const NOTE_GAP = 0.3;

const heightOf = ({ y, rise = 0 }: PdfWord) => y + rise;

/** The number of a note beside an amount is no part of it. Recognised words may lie askew, and browsers draw each digit alone. */
function withRaisedDigits(line: readonly PdfWord[], at: number) {
  const word = line[at] as PdfWord;
  if (word.isRead || !/^\s*\d/.test(word.text)) return word.text;
  const isNear = (other: PdfWord | undefined, next: PdfWord | undefined): other is PdfWord =>
    !!other && !!next && next.x - endOf(other) < NOTE_GAP * Math.max(sizeOf(other), sizeOf(next));
  const isPart = (other: PdfWord | undefined) =>
    !!other && sizeOf(other) === sizeOf(word) && Math.abs(heightOf(other) - heightOf(word)) < 0.01 * sizeOf(word);
  let [from, end] = [at, at + 1];
  while (isPart(line[from - 1]) && isNear(line[from - 1], line[from])) from--;
  while (isPart(line[end]) && isNear(line[end - 1], line[end])) end++;
  const textOf = (other: PdfWord | undefined) =>
    other && isRaised(heightOf(word) - heightOf(other), sizeOf(word), sizeOf(other)) ? other.text : '';
  const before = isNear(line[from - 1], line[from]) ? textOf(line[from - 1]) : '';
  const after = isNear(line[end - 1], line[end]) ? textOf(line[end]) : '';
  const number = line
    .slice(from, end)
    .map(({ text }) => text)
    .join('');
  return raisedBeside(number, before, after) === number ? word.text : raisedDigits(word.text);
}

function addTo(segment: WordSegment, { text, x, width, size, bold, link, fill }: WordSegment, space: string) {
  segment.text += space + text;
  segment.width = Math.max(segment.width, x + width - segment.x);
  segment.size = Math.max(segment.size, size);
  segment.bold &&= bold;
  if (segment.link !== link) segment.link = undefined;
  if (segment.fill !== fill) segment.fill = undefined;
}

/** What belongs to one cell. "rendez-" goes on with "vous". */
export function joinSegments([first, ...others]: readonly [WordSegment, ...WordSegment[]]): WordSegment {
  const joined = { ...first };
  for (const other of others) addTo(joined, other, /\p{L}-$/u.test(joined.text) ? '' : ' ');
  return joined;
}

const LEADER = /^(.*?[^\s.…])\s*(?:\.{4}|…{2})[.…\s]*([^\s.…].*)$/;

function cutAtLeader(segment: WordSegment): WordSegment[] {
  const [, before, after] = LEADER.exec(segment.text) ?? [];
  if (!before || !after) return [segment];
  const { x, width, text } = segment;
  const character = width / text.length;
  return [
    { ...segment, text: before, width: before.length * character },
    { ...segment, text: after, x: x + width - after.length * character, width: after.length * character },
  ];
}
