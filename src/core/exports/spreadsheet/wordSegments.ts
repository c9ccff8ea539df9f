import type { Extent } from '../../tables/joinColumns';
import type { HexColor, PdfWord } from '../pages/exportPage';
import type { GridColumn } from './columns';
import { sizeOf } from './wordLines';

/** What of a line goes into one cell. */
export interface WordSegment {
  text: string;
  left: number;
  right: number;
  size: number;
  color?: HexColor | undefined;
  bold?: boolean | undefined;
  link?: string | undefined;
  fill?: HexColor | undefined;
  /** Between two drawn lines. */
  column?: Extent | undefined;
  /** It reaches from one of these lines to the other. */
  isDrawn?: boolean;
}

/** In text sizes. The second is enough before a word that may start a cell. */
const [SPACE, CELL_GAP] = [0.15, 0.5];

/**
 * Cuts a line at its large gaps, and where dots lead to a number. Cells may also stand as near to each other as words:
 * then the lines around tell, by the gutters that they have in common. With "all", each gap counts that may be one.
 */
export function wordSegments(line: readonly PdfWord[], gutters: readonly GridColumn[] | 'all' = []): WordSegment[] {
  const isInGutter = (left: number, right: number) =>
    gutters === 'all' || gutters.some(gutter => gutter.left < right && gutter.right > left);
  const segments: WordSegment[] = [];
  for (const word of line) {
    const { text, x, width, color, bold, link, fill, startsCell, column } = word;
    const size = sizeOf(word);
    const last = segments.at(-1);
    const gap = last ? x - last.right : Infinity;
    const isApart =
      gap > Math.max(size, last?.size ?? 0) ||
      last?.column !== column ||
      (startsCell && (gap > CELL_GAP * size || (gap > SPACE * size && isInGutter(x - gap, x))));
    if (!last || isApart) {
      segments.push({ text, left: x, right: x + width, size, color, bold, link, fill, column });
      continue;
    }
    last.text += gap > SPACE * size ? ` ${text}` : text;
    last.right = Math.max(last.right, x + width);
    last.size = Math.max(last.size, size);
    last.bold &&= bold;
    if (last.link !== link) last.link = undefined;
    if (last.fill !== fill) last.fill = undefined;
  }
  return segments
    .map(segment => ({ ...segment, text: segment.text.replace(/\s+/g, ' ').trim() }))
    .flatMap(cutAtLeader)
    .filter(({ text }) => text);
}

const LEADER = /^(.*?[^\s.…])\s*(?:\.{4}|…{2})[.…\s]*([^\s.…].*)$/;

function cutAtLeader(segment: WordSegment): WordSegment[] {
  const [, before, after] = LEADER.exec(segment.text) ?? [];
  if (!before || !after) return [segment];
  const { left, right, text } = segment;
  const character = (right - left) / text.length;
  return [
    { ...segment, text: before, right: left + before.length * character },
    { ...segment, text: after, left: right - after.length * character },
  ];
}
