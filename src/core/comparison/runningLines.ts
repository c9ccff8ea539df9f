// Lines that stand on page after page: headers, footers, page numbers, watermarks. They are no part of the running text.
import { endOfLine, type PageWords } from './pageWords';

/** What a page repeats of its neighbours. */
export interface RunningLines {
  head: readonly RunningLine[];
  foot: readonly RunningLine[];
  /** Large or slanted ones, anywhere. */
  mark: readonly RunningLine[];
}

export interface RunningLine {
  line: number;
  /** The number of its page, as it writes it. */
  pageNumber?: number;
}

interface Candidate {
  line: number;
  height: number;
  /** With "#" for each number. */
  text: string;
  numbers: readonly number[];
  /** It begins or ends with a number. */
  first?: number;
  last?: number;
  found?: RunningLine;
}

/** Shares of the page's height: where a header may end, and a footer begin. */
const [HEAD, FOOT] = [0.25, 0.8];
const MOST_LINES = 8;
const SAME_HEIGHT = 0.004;
/** Left and right pages may differ. */
const NEIGHBOURS = [-1, 1, -2, 2];

export function findRunningLines(pages: readonly PageWords[], textOf: (word: number) => string): RunningLines[] {
  const edges = pages.map(page => ({
    head: candidates(page, textOf, height => height < HEAD, false),
    foot: candidates(page, textOf, height => height > FOOT, true),
    mark: page.outstanding.filter(line => line < page.linesOfPage).map(line => candidate(page, line, textOf)),
  }));

  const isRunning = (side: 'head' | 'foot' | 'mark', page: number, own: Candidate): RunningLine | undefined => {
    for (const step of NEIGHBOURS)
      for (const other of edges[page + step]?.[side] ?? []) {
        const found = Math.abs(other.height - own.height) < SAME_HEIGHT && repeats(own, other, step);
        if (found) return { line: own.line, ...(found !== true && { pageNumber: found.pageNumber }) };
      }
    return undefined;
  };

  // First those that are repeated for certain, from the edge inwards.
  for (const [page, { head, foot, mark }] of edges.entries()) {
    for (const own of [...head, ...foot]) {
      const found = isRunning(head.includes(own) ? 'head' : 'foot', page, own);
      if (found) own.found = found;
    }
    for (const own of mark) {
      const found = isRunning('mark', page, own);
      if (found) own.found = found;
    }
  }
  return edges.map(({ head, foot, mark }, page) => {
    const marks = mark.flatMap(({ found }) => found ?? []);
    const isMark = ({ line }: RunningLine) => marks.some(mark => mark.line === line);
    const side = (name: 'head' | 'foot', own: readonly Candidate[]) =>
      fromEdge(own, height =>
        NEIGHBOURS.some(step =>
          edges[page + step]?.[name].some(other => !!other.found && Math.abs(other.height - height) < SAME_HEIGHT),
        ),
      )
        .filter(line => !isMark(line))
        .sort((a, b) => a.line - b.line);
    return { head: side('head', head), foot: side('foot', foot), mark: marks };
  });
}

/** What differs in a place where neighbours have such a line is one that has changed. */
function fromEdge(own: readonly Candidate[], isPlace: (height: number) => boolean): RunningLine[] {
  const lines: RunningLine[] = [];
  for (const { line, height, found } of own) {
    const isBeside = own.some(other => other.found && Math.abs(other.height - height) < SAME_HEIGHT);
    if (!found && !isBeside && !isPlace(height)) break;
    lines.push(found ?? { line });
  }
  return lines;
}

function candidates(
  page: PageWords,
  textOf: (word: number) => string,
  isThere: (height: number) => boolean,
  fromBelow: boolean,
): Candidate[] {
  const lines: number[] = [];
  for (let line = 0; line < page.linesOfPage; line++) if (isThere(page.heights[line] as number)) lines.push(line);
  const heightOf = (line: number) => page.heights[line] as number;
  return lines
    .sort((a, b) => (fromBelow ? heightOf(b) - heightOf(a) : heightOf(a) - heightOf(b)))
    .slice(0, MOST_LINES)
    .map(line => candidate(page, line, textOf));
}

function candidate(page: PageWords, line: number, textOf: (word: number) => string): Candidate {
  let text = '';
  for (let word = page.lines[line] as number; word < endOfLine(page, line); word++)
    text += `${text && ' '}${textOf(page.texts[word] as number)}`;
  const numbers = (text.match(/\d+/g) ?? []).map(Number);
  return {
    line,
    height: page.heights[line] as number,
    text: text.replace(/\d+/g, '#'),
    numbers,
    ...(/^\d+(?: |$)/.test(text) && { first: numbers[0] as number }),
    ...(/(?:^| )\d+$/.test(text) && { last: numbers.at(-1) as number }),
  };
}

/** `step` pages lie between them. With the number of its page, if that counts on from one to the other. */
function repeats(own: Candidate, other: Candidate, step: number): { pageNumber: number } | true | false {
  const counted = [own.first, own.last].find(
    number => number !== undefined && (other.first === number + step || other.last === number + step),
  );
  if (counted !== undefined) return { pageNumber: counted };
  if (own.text !== other.text) return false;
  const steps = own.numbers.map((number, at) => (other.numbers[at] as number) - number);
  if (!steps.every(difference => difference === 0 || difference === step)) return false;
  const at = steps.indexOf(step);
  return at < 0 || { pageNumber: own.numbers[at] as number };
}
