import { parseNumber } from '../pages/parseNumber';
import { endOf } from '../pages/segments';
import { beginsSmall } from '../structure/sentences';
import type { Band } from '../structure/tables/bands';
import { PITCH } from '../structure/tables/upperLines';
import { areDistinct, bandsIn, isHeading, type PageBlock } from './pageBlocks';
import type { SheetLine } from './sheetLines';
import { joinSegments, type WordSegment } from './wordSegments';

/**
 * The blocks of a page, after those of the one before. Often only the total of a table, or its last rows, go over to the next
 * page. These don't tell which columns there are: each text stands in the one below which it would have stood.
 */
export function withRowsGoingOn(blocks: readonly PageBlock[], before: readonly PageBlock[]): readonly PageBlock[] {
  const table = before.at(-1);
  const index = blocks.findIndex(({ lines }) => lines.some(({ segments }) => segments.length > 1));
  const [block, next] = [blocks[index], blocks[index + 1]];
  if (!table?.isTable || !block || block.lines.length >= table.lines.length || widthOf(block) >= widthOf(table))
    return blocks;
  const columns = bandsIn(table);
  const figures = columnsOfFigures(table);
  const places = block.lines.map(({ segments }) => placesBelow(segments, columns));
  const isFitting = block.lines.every(({ segments }, line) => {
    const own = places[line] ?? [];
    const areFigures = segments.every(({ text }, at) => !at || !parseNumber(text) || figures.has(own[at] ?? -1));
    return areFigures && areDistinct(own);
  });
  const hasFigures = block.lines.some(({ segments }) => segments.slice(1).some(({ text }) => parseNumber(text)));
  if (!isFitting || !hasFigures || block.lines.some(isHeading)) return blocks;

  const lines = [...block.lines];
  const rest = [...(next?.isTable ? [] : (next?.lines ?? []))];
  while (rest[0] && goesOn(lines.at(-1) as SheetLine, rest[0]))
    lines.push(withEnd(lines.pop() as SheetLine, rest.shift() as SheetLine));
  const left = next && !next.isTable ? { ...next, lines: rest, places: next.places.slice(-rest.length) } : next;
  return [
    ...blocks.slice(0, index),
    { lines, places, isTable: true, goesOn: true, ...(table.bands && { bands: table.bands }) },
    ...(left?.lines.length ? [left] : []),
    ...blocks.slice(index + 2),
  ];
}

const widthOf = ({ places }: PageBlock) => new Set(places.flat()).size;

function columnsOfFigures({ lines, places }: PageBlock): Set<number | undefined> {
  return new Set(
    lines.flatMap(({ segments }, line) =>
      segments.flatMap(({ text }, at) => (parseNumber(text) ? places[line]?.[at] : [])),
    ),
  );
}

/** Of each text, the column that it covers most, or else the nearest. */
function placesBelow(segments: readonly WordSegment[], columns: ReadonlyMap<number, Band>): number[] {
  const shared = (segment: WordSegment, { x1, x2 }: Band) => Math.min(endOf(segment), x2) - Math.max(segment.x, x1);
  return segments.map(segment => {
    const [best] = [...columns].sort(([, a], [, b]) => shared(segment, b) - shared(segment, a));
    return best?.[0] ?? 0;
  });
}

/** A long name goes on in the next line. */
function goesOn({ y, size, segments: [name] }: SheetLine, { y: below, segments: [text, other] }: SheetLine) {
  return (
    !!name && !!text && !other && y - below < PITCH * size && Math.abs(text.x - name.x) < 1 && beginsSmall(text.text)
  );
}

const withEnd = (line: SheetLine, { segments, words }: SheetLine): SheetLine => {
  const [name, ...others] = line.segments as [WordSegment, ...WordSegment[]];
  return { ...line, segments: [joinSegments([name, ...segments]), ...others], words: [...line.words, ...words] };
};
