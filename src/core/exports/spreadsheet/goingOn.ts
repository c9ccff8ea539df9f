import { parseNumber } from '../pages/parseNumber';
import { endOf } from '../pages/segments';
import { beginsSmall } from '../structure/sentences';
import type { Band } from '../structure/tables/bands';
import { PITCH } from '../structure/tables/upperLines';
import { areDistinct, bandsIn } from './columnPlaces';
import { isHeading, type PageBlock } from './pageBlocks';
import type { SheetLine } from './sheetLines';
import { joinSegments, type WordSegment } from './wordSegments';

/**
 * The blocks of a page, after those of the one before. Often only the total of a table, or its last rows, go over to the next
 * page. These don't tell which columns there are: each text stands in the one below which it would have stood.
 */
export function withRowsGoingOn(blocks: readonly PageBlock[], before: readonly PageBlock[]): readonly PageBlock[] {
  const last = before.at(-1);
  const table = last?.goesOnFrom ?? last;
  const first = blocks.findIndex(({ lines }) => lines.some(({ segments }) => segments.length > 1));
  if (!table?.isTable || first < 0) return blocks;
  const placesOf = placesBelow(table);
  const lines: SheetLine[] = [];
  const places: number[][] = [];
  const rest = blocks.slice(first);
  for (let block = rest[0]; block; block = rest[0]) {
    const own = block.isTable && widthOf(block) >= widthOf(table) ? undefined : placesOf(block);
    if (!own || lines.length + block.lines.length >= table.lines.length) break;
    lines.push(...block.lines);
    places.push(...own);
    rest.shift();
    const [next] = rest;
    const [end, ...others] = next?.lines ?? [];
    const row = lines.at(-1);
    if (!next || next.isTable || !end || !row || !isEndOf(row, end)) continue;
    lines.splice(-1, 1, withEnd(row, end));
    rest.splice(0, 1, ...(others.length ? [{ ...next, lines: others, places: next.places.slice(1) }] : []));
  }
  if (!lines.length) return blocks;
  const goingOn = { lines, places, isTable: true, goesOnFrom: table, ...(table.bands && { bands: table.bands }) };
  return [...blocks.slice(0, first), goingOn, ...rest];
}

const widthOf = ({ places }: PageBlock) => new Set(places.flat()).size;

/** Tells the columns of a table in which the texts of rows stand: the ones that they cover most, if these have figures too. */
function placesBelow(table: PageBlock) {
  const columns = [...bandsIn(table)];
  const ofFigures = new Set(
    table.lines.flatMap(({ segments }, line) =>
      segments.flatMap(({ text }, at) => (parseNumber(text) ? (table.places[line]?.[at] ?? []) : [])),
    ),
  );
  const shared = (segment: WordSegment, { x1, x2 }: Band) => Math.min(endOf(segment), x2) - Math.max(segment.x, x1);
  const placeOf = (segment: WordSegment) =>
    columns.reduce((best, one) => (shared(segment, one[1]) > shared(segment, best[1]) ? one : best))[0];
  return ({ lines }: PageBlock): number[][] | undefined => {
    const places = lines.map(({ segments }) => segments.map(placeOf));
    const isRow = ({ segments }: SheetLine, line: number) => {
      const own = places[line] ?? [];
      const figures = own.filter((_, at) => at > 0 && parseNumber(segments[at]?.text ?? ''));
      return figures.length > 0 && figures.every(column => ofFigures.has(column)) && areDistinct(own);
    };
    return lines.every(isRow) && !lines.some(isHeading) ? places : undefined;
  };
}

/** A long name goes on in the next line. */
function isEndOf({ y, size, segments: [name] }: SheetLine, { y: below, segments: [text, other] }: SheetLine) {
  return (
    !!name && !!text && !other && y - below < PITCH * size && Math.abs(text.x - name.x) < 1 && beginsSmall(text.text)
  );
}

const withEnd = (line: SheetLine, { segments, words }: SheetLine): SheetLine => {
  const [name, ...others] = line.segments as [WordSegment, ...WordSegment[]];
  return { ...line, segments: [joinSegments([name, ...segments]), ...others], words: [...line.words, ...words] };
};
