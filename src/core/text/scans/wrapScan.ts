import { dot } from '../../geometry/geometry';
import { endsInHalf, PartedWords } from '../hyphens/partedWords';
import { ADDRESS_WIDTH, LIST_ITEM } from '../lines/lineWraps';
import { beginsAnew } from '../lines/pageLines';
import { directionsOfScan, type ScanEdit } from './erasedAreas';
import type { ScanInfo } from './scanInfo';

/** Letters are measured with a font that only resembles the printed one, and a wider letter moves no word. */
const SLACK = 1.05;
/** In shares of the column: so much wider lines become at a time, and in all, where there is no room for another one. */
const [WIDER, WIDEST] = [0.02, 2];

/** Stands for the caret while words move. It has no width. */
const CARET = '\u2060';

interface Word {
  text: string;
  /** As the page has parted it, and the line that the second half begins. */
  halves?: [string, string, number];
  /** The line that it begins. */
  line?: number;
}

interface Place {
  /** In the text. */
  caret?: number;
  /** More would cover what is below. */
  mostLines?: number;
}

/**
 * A running text that was read from a picture, with what no longer fits in a line moved to the next one. The lines of an
 * address stay as they are.
 */
export function wrapScan(
  { text, original, scan }: ScanEdit,
  measure: (text: string) => number,
  { caret = text.length, mostLines = Infinity }: Place = {},
): { text: string; caret: number } {
  const printed = original.split('\n');
  const widths = scan.lines.map(({ width }) => width);
  const natural = printed.reduce((sum, line) => sum + measure(line), 0);
  const stretch = widths.reduce((sum, width) => sum + width, 0) / natural;
  const room = Math.max(...widths);
  const widthOf = (line: string) => measure(line.replace(CARET, '').trimEnd()) * stretch;
  /** The next line begins where it does because its first word had no room. */
  const runsOn = (line = '', next?: string) =>
    next !== undefined && !LIST_ITEM.test(next) && widthOf(`${line} ${next.split(' ')[0]}`) > room;
  const isWide = room > ADDRESS_WIDTH * scan.size;
  const isText = printed.some(
    (line, rank) => runsOn(line, printed[rank + 1]) && (isWide || !beginsAnew(printed[rank + 1] ?? '')),
  );
  if (scan.align !== 'left' || !(stretch > 0 && stretch < Infinity) || !isText) return { text, caret };

  const lines = (text.slice(0, caret) + CARET + text.slice(caret)).split('\n');
  const isFull = (line: string) => widthOf(line) > SLACK * room;
  const wrapped = linesWithin(SLACK * room);
  let fitting = wrapped;
  for (let wide = SLACK; fitting.length > mostLines && wide < WIDEST; wide += WIDER) fitting = linesWithin(wide * room);
  const found = (fitting.length > mostLines ? wrapped : fitting).join('\n');
  return { text: found.replace(CARET, ''), caret: found.indexOf(CARET) };

  function linesWithin(wide: number): string[] {
    const set: string[] = [];
    for (let from = 0, to = 1; from < lines.length; from = to++) {
      const isPrinted = lines[from] === printed[from];
      while (!isPrinted && runsOn(lines[to - 1], lines[to])) to++;
      const flowing = lines.slice(from, to);
      set.push(...(!isPrinted && flowing.some(isFull) ? fill(flowing, wide) : flowing));
    }
    return set;
  }

  function fill(flowing: readonly string[], wide: number): string[] {
    const set: string[] = [];
    /** The line that begins with the same word as the last one that was set. */
    let same: number | undefined;
    for (const { text: word, halves, line } of wordsOf(flowing, original)) {
      const last = set.at(-1);
      const isSettled = line !== undefined && same === line - 1 && wide === SLACK * room;
      if (isSettled && !flowing.slice(line).some(isFull)) return [...set, ...flowing.slice(line)];
      if (last !== undefined && widthOf(`${last} ${word}`) <= wide) set[set.length - 1] = `${last} ${word}`;
      else {
        const isParted = last !== undefined && halves && widthOf(`${last} ${halves[0]}`) <= wide;
        if (isParted) set.splice(-1, 1, `${last} ${halves[0]}`, halves[1]);
        else set.push(word);
        same = isParted ? halves[2] : line;
      }
    }
    return set;
  }
}

/** Only a page parts words: who types a hyphen at the end of a line has not typed the rest of his word yet. */
function wordsOf(lines: readonly string[], original: string): Word[] {
  const parted = new PartedWords(() => lines.map(line => [line]));
  const words: Word[] = [];
  for (const [line, text] of lines.entries()) {
    const [first = '', ...others] = text.split(' ');
    const before = words.at(-1);
    const half = before?.text.replace(CARET, '') ?? '';
    const isParted = endsInHalf(half) && original.includes(`${half}\n${first.replace(CARET, '')}`);
    const joint = isParted ? parted.jointOf((lines[line - 1] ?? '').replace(CARET, ''), text) : '- ';
    if (before && joint !== '- ') {
      before.halves = [before.text, first, line];
      before.text = before.text.replace(/[-\u2010](?=\u2060?$)/, joint) + first;
    } else words.push({ text: first, line });
    words.push(...others.map(text => ({ text })));
  }
  return words;
}

/** How many more lines a paragraph can have before it covers the others of its page. */
export function linesBelow(scan: ScanInfo, others: readonly ScanInfo[]): number {
  const { along, up } = directionsOfScan(scan);
  const placed = ({ lines }: ScanInfo) =>
    lines.map(({ x, y, width }) => ({
      from: dot([x, y], along),
      to: dot([x, y], along) + width,
      height: dot([x, y], up),
    }));
  const own = placed(scan);
  const [from, to] = [Math.min(...own.map(line => line.from)), Math.max(...own.map(line => line.to))];
  const last = Math.min(...own.map(line => line.height));
  const away = others
    .flatMap(placed)
    .filter(line => line.from < to && line.to > from && last - line.height > scan.lineSpacing / 2)
    .map(line => last - line.height);
  return Math.max(0, Math.floor(Math.min(...away) / scan.lineSpacing + 0.1) - 1);
}
