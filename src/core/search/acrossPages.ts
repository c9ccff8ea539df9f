// A name can begin at the end of a page and go on at the top of the next, with headers and footers between.
import { edgeShape } from '../text/lines/edgeShape';
import { linesFromTop } from '../text/lines/linesFromTop';
import { cellsOf, type Line, readCell } from './cutWords';
import type { SearchMatch } from './findInPage';
import { goesOnBelow } from './goesOnBelow';
import { boxOfItem, type PageTextItem } from './prepare';

/** Headers and footers have a line or two, and sometimes three. */
const LINES = 4;
/** Text that isn't upright has no such lines. */
const linesOf = (items: readonly PageTextItem[]): PageTextItem[][] =>
  linesFromTop(items.filter(({ str, transform: [a = 0, b = 0] }) => str.trim() && a > 0 && Math.abs(b) < 0.1 * a)).map(
    line => line.map(({ item }) => item),
  );

/** In points, between the places of a footer on two pages. */
const SAME_PLACE = 2;

/** Those of a page that the other one has as well, but for its number: no data goes on from a footer, or in a header. */
function runningLines(lines: readonly PageTextItem[][], others: readonly PageTextItem[][]): Set<PageTextItem> {
  const edgeOf = (line: readonly PageTextItem[]) => {
    const text = line.map(({ str }) => str).join(' ');
    return { shape: edgeShape(text), numbers: text.match(/\d+/g) ?? [], y: line[0]?.transform[5] ?? 0 };
  };
  const edges = others.map(edgeOf);
  const isRunning = (line: readonly PageTextItem[]) => {
    const { shape, numbers, y } = edgeOf(line);
    // Parts of telephone numbers look alike too.
    const isCounted = (number: string, at: number) => Math.abs(Number(number) - Number(numbers[at])) <= 1;
    return edges.some(
      other => other.shape === shape && Math.abs(other.y - y) < SAME_PLACE && other.numbers.every(isCounted),
    );
  };
  return new Set(lines.filter(isRunning).flat());
}

/** Numbers that happen to stand at the end of a page and at the top of the next look like an account in two parts. */
const isJoinedByChance = ({ pattern, excerpt: { match } }: SearchMatch) =>
  pattern === 'iban' && !goesOnBelow(match, { start: 0, end: match.length, pattern });

/** In points: lines of one cell begin below each other, or have one middle. */
const NEAR = 1;

/** Whether two texts stand in one column, beside others. */
function isColumn([end]: readonly Line[], [start]: readonly Line[]) {
  if (!end || !start) return false;
  const [from, to] = [end.frame.origin[0], start.frame.origin[0]];
  return Math.abs(from - to) < NEAR || Math.abs(from + end.width / 2 - to - start.width / 2) < NEAR;
}

/** Dates below each other, or two telephone numbers, have the digits of another one between them. */
function isPart({ pattern, places: [first, ...others] = [] }: SearchMatch) {
  const last = others.at(-1);
  return (
    pattern === 'phone' &&
    !!first &&
    !!last &&
    (/\d[ ./-]?$/.test(first.item.str.slice(0, first.start)) || /^[ ./-]?\d/.test(last.item.str.slice(last.end)))
  );
}

export interface PageBreak {
  /** Each of the last lines of a page before each of the first ones of the next. */
  items: readonly PageTextItem[];
  /** What a search among these has found that goes over the break: its part on either page. */
  parts(matches: readonly SearchMatch[]): [before: SearchMatch[], after: SearchMatch[]];
}

export function pageBreak(before: readonly PageTextItem[], after: readonly PageTextItem[]): PageBreak {
  const ended = (line: readonly PageTextItem[]) =>
    line.map((item, index) => ({ copy: { ...item, hasEOL: index === line.length - 1 }, item }));
  const [linesBefore, linesAfter] = [linesOf(before), linesOf(after)];
  const [lastLines, firstLines] = [linesBefore.slice(-LINES), linesAfter.slice(0, LINES)];
  const running = new Set([
    ...runningLines(lastLines, linesAfter.slice(-LINES)),
    ...runningLines(firstLines, linesBefore.slice(0, LINES)),
  ]);
  const ends = lastLines.map(ended);
  const starts = firstLines.map(ended);
  const pairs = ends.flatMap(end => starts.map(start => ({ end, start })));
  const originals = new Map(
    [...ends, ...starts].flatMap(line => line.map(({ copy, item }) => [copy as PageTextItem, item] as const)),
  );
  const isEnd = new Set(ends.flatMap(line => line.map(({ copy }) => copy as PageTextItem)));

  // Of a row that goes on on the next page, each cell goes on below itself.
  const [atEnd, atStart] = [new Set(lastLines.flat()), new Set(firstLines.flat())];
  const endCells = cellsOf(before).filter(cell => cell.at(-1)?.items.some(item => atEnd.has(item)));
  const startCells = cellsOf(after).filter(cell => cell[0]?.items.some(item => atStart.has(item)));
  const cells = endCells.flatMap(end =>
    startCells.flatMap(start => {
      if (!isColumn(end, start)) return [];
      const items = [...end, ...start].flatMap(({ items }) => items);
      const copies = readCell([...end, ...start]);
      for (const [at, item] of items.entries()) originals.set(copies[at] as PageTextItem, item);
      for (const copy of copies.slice(0, end.flatMap(({ items }) => items).length)) isEnd.add(copy);
      return copies;
    }),
  );

  const copiesInCells = new Set(cells);

  return {
    items: [...pairs.flatMap(({ end, start }) => [...end, ...start].map(({ copy }) => copy)), ...cells],
    parts(matches) {
      const parts: [SearchMatch[], SearchMatch[]] = [[], []];
      const known = new Set<string>();
      for (const match of matches) {
        const places = match.places ?? [];
        const first = places.filter(({ item }) => isEnd.has(item));
        const second = places.slice(first.length);
        const isInOrder = places.every(
          ({ item }, rank) => originals.has(item) && isEnd.has(item) === rank < first.length,
        );
        if (first.length === 0 || second.length === 0 || !isInOrder) continue;
        const isRunning = places.some(({ item }) => running.has(originals.get(item) as PageTextItem));
        // Only in a narrow cell, an address is broken before its sign. Codes above names are no towns.
        const isInCell = copiesInCells.has(second[0]?.item as PageTextItem);
        const isOther = isInCell ? match.pattern === 'postal' : /^\s*@/.test(second[0]?.item.str ?? '');
        if (match.pattern && (isRunning || isOther || isJoinedByChance(match) || isPart(match))) continue;
        for (const [rank, own] of [first, second].entries()) {
          const meant = own.map(place => ({ ...place, item: originals.get(place.item) as PageTextItem }));
          const key = `${rank} ${meant.map(({ item, start, end }) => `${item.transform} ${start} ${end}`).join()}`;
          if (known.has(key)) continue;
          known.add(key);
          parts[rank]?.push({ ...match, places: meant, rects: meant.flatMap(({ item }) => boxOfItem(item)) });
        }
      }
      return parts;
    },
  };
}
