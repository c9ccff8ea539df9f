// Lines that stand on page after page: headers, footers, page numbers, watermarks. They are no part of the running text.
import { endOfLine, type PageWords } from '../reading/pageWords';
import { noteMarks } from './noteMarks';

/** What a page repeats of its neighbours. */
export interface RunningLines {
  head: readonly RunningLine[];
  foot: readonly RunningLine[];
  /** Large or slanted ones, anywhere. */
  mark: readonly RunningLine[];
  /**
   * Of head and foot, those in whose row something is not repeated, here or on a page beside: they may be the cells of a
   * table, or sentences that stand on two pages by chance.
   */
  doubtful: ReadonlySet<number>;
}

export interface RunningLine {
  line: number;
  /** Which of its numbers is that of the page: 0 is the first one. */
  pageNumberAt?: number;
}

interface Candidate {
  line: number;
  height: number;
  written: string;
  /** With "#" for each number. */
  text: string;
  numbers: readonly number[];
  /** The number with which the line begins, or ends. */
  first?: number;
  last?: number;
  found?: RunningLine;
}

/** Shares of the page's height: where a header may end, and a footer begin. */
const [HEAD, FOOT] = [0.25, 0.8];
const MOST_LINES = 8;
const SAME_HEIGHT = 0.004;
/** As a share of the size of the word beside. */
const SMALL_MARK = 0.8;
/** Left and right pages may differ. */
const NEAREST = 2;
/** On fewer pages, a number that counts on is no page number, unless there are no more. */
const LEAST_PAGES = 3;

interface Edges {
  head: readonly Candidate[];
  foot: readonly Candidate[];
  mark: readonly Candidate[];
}
const SIDES = ['head', 'foot', 'mark'] as const;
type Side = (typeof SIDES)[number];

/** Of each version. What one of them repeats is known in the other too, where a page may stand alone. */
export function findRunningLines(
  versions: readonly (readonly PageWords[])[],
  textOf: (word: number) => string,
  sizeOf: (style: number) => number,
): RunningLines[][] {
  /** By their texts: running lines that count the pages. */
  const counting = new Map<string, Counting>();
  /** How far the numbers of pages are from their places. */
  const offsets = new Set<number>();
  /** By their texts: those that are always the same. */
  const standing = new Map<string, Candidate[]>();
  const candidate = candidatesIn(textOf, sizeOf);
  const found = versions.map(pages => {
    const edges = pages.map(
      (page): Edges => ({
        head: candidates(page, candidate, height => height < HEAD, false),
        foot: candidates(page, candidate, height => height > FOOT, true),
        mark: page.outstanding.filter(line => line < page.linesOfPage).map(line => candidate(page, line)),
      }),
    );
    const neighbours = edges.map((_, page) => neighboursOf(pages, page));
    for (const [page, own] of edges.entries())
      for (const side of SIDES)
        markRepeated(own[side], neighbours[page]?.map(step => [edges[page + step]?.[side] ?? [], step]) ?? []);
    dropText(pages, edges);
    for (const offset of keepPageNumbers(edges)) offsets.add(offset);
    for (const own of edges.flatMap(({ head, foot, mark }) => [...head, ...foot, ...mark])) {
      if (!own.found) continue;
      const place = own.found.pageNumberAt;
      if (place === undefined) {
        const lines = standing.get(own.written) ?? [];
        if (!lines.some(other => isBeside(own, other))) standing.set(own.written, [...lines, own]);
        continue;
      }
      const { lines, places } = counting.get(own.text) ?? { lines: [], places: [] };
      if (!lines.some(other => isBeside(own, other))) lines.push(own);
      places[place] = (places[place] ?? 0) + 1;
      counting.set(own.text, { lines, places });
    }
    return { pages, edges, neighbours };
  });
  return found.map(({ pages, edges, neighbours }) => {
    for (const [page, { head, foot, mark }] of edges.entries()) {
      for (const own of [...head, ...foot, ...mark])
        if (!own.found && standing.get(own.written)?.some(line => isBeside(own, line))) own.found = { line: own.line };
      for (const own of [...head, ...foot]) {
        const known = counting.get(own.text);
        // The page may have come from elsewhere, or another of its numbers may have changed as that of the page does.
        if (
          known &&
          (own.found ? own.found.pageNumberAt !== undefined : known.lines.some(line => isBeside(own, line)))
        ) {
          const pageNumberAt = usualPlace(known);
          const isOfPage = offsets.has((own.numbers[pageNumberAt] as number) - page);
          own.found = isOfPage ? { line: own.line, pageNumberAt } : (own.found ?? { line: own.line });
        }
      }
    }
    const isAt = (name: Side, page: number, candidate: Candidate) =>
      (neighbours[page] ?? []).some(step =>
        edges[page + step]?.[name].some(other => !!other.found && isBeside(candidate, other)),
      );
    const plain = edges.map(({ head, foot }, page) => ({
      head: fromEdge(head, candidate => isAt('head', page, candidate)),
      foot: fromEdge(foot, candidate => isAt('foot', page, candidate)),
    }));
    /** The heights of all other lines. */
    const unrepeated = edges.map(({ head, foot }, page) => {
      const repeated = new Set([...head, ...foot].flatMap(({ line, found }) => (found ? line : [])));
      const { heights, linesOfPage } = pages[page] as PageWords;
      return Array.from(heights.subarray(0, linesOfPage)).filter((_, line) => !repeated.has(line));
    });
    return edges.map(({ head, foot, mark }, page) => {
      const marks = mark.flatMap(({ found }) => found ?? []);
      const side = (name: 'head' | 'foot', own: readonly Candidate[]) => {
        const others = (neighbours[page] ?? []).flatMap(step => plain[page + step]?.[name] ?? []);
        // Something may have been written between it and the edge, on this page alone.
        const last = own.findLastIndex(line => !!line.found && others.some(other => isBeside(line, other)));
        return own
          .slice(0, Math.max(last + 1, plain[page]?.[name].length ?? 0))
          .map(({ line, found }) => found ?? { line })
          .filter(({ line }) => !marks.some(mark => mark.line === line))
          .sort((a, b) => a.line - b.line);
      };
      const sides = { head: side('head', head), foot: side('foot', foot) };
      const { heights } = pages[page] as PageWords;
      const others = unrepeated[page] as number[];
      const beside = (neighbours[page] ?? []).flatMap(step => unrepeated[page + step] ?? []);
      const doubtful = [...sides.head, ...sides.foot]
        .filter(({ line, pageNumberAt }) => {
          const isAt = (height: number) => Math.abs(height - (heights[line] as number)) < SAME_HEIGHT;
          return others.some(isAt) || (pageNumberAt === undefined && beside.some(isAt));
        })
        .map(({ line }) => line);
      return { ...sides, mark: marks, doubtful: new Set(doubtful) };
    });
  });
}

/**
 * Clauses that contracts repeat stand at the same height of two pages by chance: what is rather found in the middle of pages
 * is text.
 */
function dropText(pages: readonly PageWords[], edges: readonly Edges[]) {
  const textAt = (page: PageWords, line: number) =>
    page.texts.subarray(page.lines[line], endOfLine(page, line)).join(' ');
  const repeated = new Map<string, Candidate[]>();
  const firstWords = new Set<number>();
  for (const [at, { head, foot }] of edges.entries()) {
    const page = pages[at] as PageWords;
    for (const own of [...head, ...foot]) {
      if (!own.found || own.found.pageNumberAt !== undefined) continue;
      const text = textAt(page, own.line);
      repeated.set(text, [...(repeated.get(text) ?? []), own]);
      firstWords.add(page.texts[page.lines[own.line] as number] as number);
    }
  }
  const inMiddle = new Map<string, number>();
  for (const page of pages)
    for (let line = 0; line < page.linesOfPage; line++) {
      const height = page.heights[line] as number;
      if (height < HEAD || height > FOOT || !firstWords.has(page.texts[page.lines[line] as number] as number)) continue;
      const text = textAt(page, line);
      inMiddle.set(text, (inMiddle.get(text) ?? 0) + 1);
    }
  for (const [text, lines] of repeated)
    if ((inMiddle.get(text) ?? 0) > lines.length) for (const own of lines) delete own.found;
}

/** Lines with the same text but for their numbers. */
interface Counting {
  /** One for each height. */
  lines: Candidate[];
  /** How often each of the numbers is that of the page. */
  places: number[];
}

const usualPlace = ({ places }: Counting) =>
  places.reduce((most, count, place) => (count > (places[most] ?? 0) ? place : most), 0);

const isBeside = (one: Candidate, other: Candidate) => Math.abs(one.height - other.height) < SAME_HEIGHT;

/** The steps to the nearest pages that are no copies of this one: a copy repeats every line. */
function neighboursOf(pages: readonly PageWords[], page: number): number[] {
  const steps: number[] = [];
  for (const direction of [-1, 1])
    for (let step = direction, count = 0; count < NEAREST && pages[page + step]; step += direction)
      if (!isSameList(pages[page]?.texts, pages[page + step]?.texts)) {
        steps.push(step);
        count++;
      }
  return steps;
}

const isSameList = (a: Uint32Array = NO_TEXTS, b: Uint32Array = NO_TEXTS) =>
  a.length === b.length && a.every((value, at) => value === b[at]);
const NO_TEXTS = new Uint32Array();

function markRepeated(lines: readonly Candidate[], neighbours: readonly (readonly [readonly Candidate[], number])[]) {
  for (const own of lines) {
    const found = repeatedLine(own, neighbours);
    if (found) own.found = found;
  }
}

/**
 * Amounts and notes may count on from page to page too, by chance: the number of a page is the one that does so on most
 * pages. Gives how far these numbers are from the places of their pages.
 */
function keepPageNumbers(edges: readonly Edges[]): Set<number> {
  const counted = edges.map(({ head, foot, mark }, page) =>
    [...head, ...foot, ...mark].flatMap(own => {
      const at = own.found?.pageNumberAt;
      return at === undefined ? [] : { own, offset: (own.numbers[at] as number) - page };
    }),
  );
  const pagesWith = new Map<number, number>();
  for (const lines of counted)
    for (const offset of new Set(lines.map(({ offset }) => offset)))
      pagesWith.set(offset, (pagesWith.get(offset) ?? 0) + 1);
  const weight = (offset: number) => (pagesWith.get(offset) as number) - Math.min(Math.abs(offset - 1), 1e6) / 1e7;
  const leastPages = Math.min(LEAST_PAGES, edges.length);
  // The first page of a letter has no number, and may be counted or not.
  const isNumber = (offset: number) => offset === 0 || offset === 1 || (pagesWith.get(offset) as number) >= leastPages;
  const kept = new Set<number>();
  for (const lines of counted) {
    const best = Math.max(...lines.map(({ offset }) => (isNumber(offset) ? weight(offset) : 0)));
    for (const { own, offset } of lines)
      if (isNumber(offset) && weight(offset) === best) kept.add(offset);
      else delete own.found;
  }
  return kept;
}

function repeatedLine(own: Candidate, neighbours: readonly (readonly [readonly Candidate[], number])[]) {
  for (const [others, step] of neighbours)
    for (const other of others) {
      const found = isBeside(own, other) && repeats(own, other, step);
      if (found) return { line: own.line, ...(found !== true && found) };
    }
  return undefined;
}

/** What differs in a place where neighbours have such a line is one that has changed. */
function fromEdge(own: readonly Candidate[], isPlace: (candidate: Candidate) => boolean): readonly Candidate[] {
  const end = own.findIndex(
    line => !line.found && !own.some(other => other.found && isBeside(line, other)) && !isPlace(line),
  );
  return end < 0 ? own : own.slice(0, end);
}

function candidates(
  page: PageWords,
  candidate: (page: PageWords, line: number) => Candidate,
  isThere: (height: number) => boolean,
  fromBelow: boolean,
): Candidate[] {
  const lines: number[] = [];
  for (let line = 0; line < page.linesOfPage; line++) if (isThere(page.heights[line] as number)) lines.push(line);
  const heightOf = (line: number) => page.heights[line] as number;
  return lines
    .sort((a, b) => (fromBelow ? heightOf(b) - heightOf(a) : heightOf(a) - heightOf(b)))
    .slice(0, MOST_LINES)
    .map(line => candidate(page, line));
}

function candidatesIn(textOf: (word: number) => string, sizeOf: (style: number) => number) {
  const marks = new Map<PageWords, ReturnType<typeof noteMarks>>();
  /** A note may be numbered in letters as large as its own. Without any, a number is that of the page. */
  function isNote(page: PageWords, line: number, number: string) {
    if (endOfLine(page, line) - (page.lines[line] as number) < 2) return false;
    const own = marks.get(page) ?? noteMarks(page, textOf, sizeOf);
    marks.set(page, own);
    return (page.heights[line] as number) > 0.5 && own.has(number);
  }
  return (page: PageWords, line: number): Candidate => {
    const [from, to] = [page.lines[line] as number, endOfLine(page, line)];
    const written = Array.from(page.texts.subarray(from, to), textOf).join(' ');
    const numbers = (written.match(/\d+/g) ?? []).map(Number);
    const [first] = /^\d+(?= |$)/.exec(written) ?? [];
    /** The mark of a note, which is no page number. */
    const isSmaller = (word: number, beside: number) =>
      to - from > 1 && sizeOf(page.styles[word] as number) < SMALL_MARK * sizeOf(page.styles[beside] as number);
    return {
      line,
      height: page.heights[line] as number,
      written,
      text: written.replace(/\d+/g, '#'),
      numbers,
      ...(first && !isSmaller(from, from + 1) && !isNote(page, line, first) && { first: Number(first) }),
      ...(/(?:^| )\d+$/.test(written) && !isSmaller(to - 1, to - 2) && { last: numbers.at(-1) as number }),
    };
  };
}

/** `step` pages lie between them. With the place of the page's number, if that counts on from one to the other. */
function repeats(own: Candidate, other: Candidate, step: number): { pageNumberAt: number } | true | false {
  const isCounted = (number?: number) =>
    number !== undefined && (other.first === number + step || other.last === number + step);
  if (isCounted(own.first)) return { pageNumberAt: 0 };
  if (isCounted(own.last)) return { pageNumberAt: own.numbers.length - 1 };
  if (own.text !== other.text) return false;
  const steps = own.numbers.map((number, at) => (other.numbers[at] as number) - number);
  if (!steps.every(difference => difference === 0 || difference === step)) return false;
  const at = steps.indexOf(step);
  return at < 0 || { pageNumberAt: at };
}
