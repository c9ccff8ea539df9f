import { dot, type Point } from '../../../geometry/geometry';
import { dominantStyle } from '../../fragmentStyle';
import type { BlockLines } from '../../lines/buildBlocks';
import type { FragmentLine } from '../../lines/buildLines';
import { glyphEnd, isBlank, lineText } from '../../lines/cells';
import { flowingAround, flowOf, riseOf, type TextFlow } from '../../lines/flow';
import { extentAsRead } from '../../lines/linesAsRead';
import { LIST_ITEM } from '../../lines/lineWraps';
import type { PageLines } from '../../lines/pageLines';
import { turnedStretches } from '../../lines/readingOrder';
import { alignmentOf, blockInfo, otherSide, type TextBlock } from '../../lines/textBlocks';
import type { FragmentStyle, PlacedGlyph, TextCell, TextFragment } from '../../pageText';
import { partLeaders } from '../lines/leaders';

/** A letter of a block as it stands on the page. */
export interface OldLetter {
  /** Several characters for a ligature. */
  text: string;
  line: number;
  /** An accent and its letter may be two; a space that only a gap stands for is none. */
  glyphs: { glyph: PlacedGlyph; run: TextFragment }[];
  run: TextFragment;
  /** Along the line, up to the next letter. In a text that is read from the right, from there. */
  from: number;
  to: number;
  /** Where its glyphs stand from, of Arabic and Hebrew and what is among them. */
  left?: number;
  /** As a superscript or a subscript, without what its style raises it by. */
  rise: number;
  isRaised: boolean;
  /** In the same line. */
  next?: OldLetter;
  /** A space that sets apart more than words, such as that after a bullet. */
  isWide?: boolean;
}

/** A paragraph as the page shows it. */
export interface OldBlock {
  lines: BlockLines;
  /** The style of most of its glyphs. */
  style: FragmentStyle;
  info: TextBlock;
  flow: TextFlow;
  /** By line. */
  letters: readonly OldLetter[][];
  /** For each unit of the running text its letter; none for what only joins two lines. */
  units: readonly (OldLetter | undefined)[];
  /** Where each line begins, and where its last letter ends. */
  lefts: readonly number[];
  rights: readonly number[];
  /** The usual space between two words, if it has any. */
  gap: number | undefined;
}

export function readBlock(lines: BlockLines, page: PageLines): OldBlock {
  const style = dominantStyle(lines.flatMap(line => line.cells));
  const flow = flowOf(lines, page);
  const info = blockInfo(lines, flow);
  const extents = lines.map(line => extentAsRead(line, style.u, !!line.fromRight));
  const isSpread = (index: number) =>
    info.align === 'justify' && index + 1 < lines.length && flow.text[(flow.starts[index + 1] as number) - 1] !== '\n';
  const letters = lines.map((line, index) => lettersOfLine(line, index, style.u, isSpread(index)));
  return {
    lines,
    style,
    info: lines[0].fromRight ? { ...info, align: otherSide(info.align) } : info,
    flow,
    letters,
    units: lettersOfFlow(letters, flow),
    lefts: extents.map(([from]) => from),
    rights: extents.map(([, to]) => to),
    gap: gapOf(letters),
  };
}

/**
 * The lines of a block that flow into each other around a change of its text, within one frame: beside a picture, lines
 * are shorter. `to` is the line after them.
 */
export function flowingLines(
  { lines, rights, style: { fs }, flow: { text, starts } }: OldBlock,
  changed: readonly [from: number, to: number],
  page: PageLines,
) {
  const around = flowingAround(text, starts, changed);
  const first = Math.max(
    around.first,
    starts.findLastIndex(start => start <= changed[0]),
  );
  const edges = lines.map((line, index) => (page.isFlush(line) ? (rights[index] as number) : undefined));
  // Rounded, the end of a line with bold words is a point off those of the others.
  const edge = edges[first] ?? edges[first - 1] ?? (rights[first] as number);
  const isElsewhere = (index: number) => Math.abs((edges[index] ?? edge) - edge) > 2 * fs;
  const elsewhere = edges.findLastIndex((_, index) => index < first && isElsewhere(index));
  const next = edges.findIndex((_, index) => index > first && isElsewhere(index));
  const to = next < 0 ? around.after : Math.min(around.after, next);
  return { from: Math.max(around.first, elsewhere + 1), to, paragraph: [around.first, around.after] as const };
}

/** Some lines of a block, as a block of their own. */
export function partOfBlock(block: OldBlock, from: number, to: number): OldBlock {
  const { lines, info, flow, letters, units, lefts, rights } = block;
  if (from === 0 && to === lines.length) return block;
  const [start, end] = [flow.starts[from] as number, flow.starts[to] ?? flow.text.length];
  const part = lines.slice(from, to) as BlockLines;
  const isAligned = info.align === 'center' || info.align === 'right';
  return {
    ...block,
    lines: part,
    info: { ...info, align: isAligned ? info.align : alignmentOf(part, block.style.u) },
    flow: {
      text: flow.text.slice(start, end),
      styles: flow.styles.slice(start, end),
      starts: flow.starts.slice(from, to).map(at => at - start),
      lines: flow.lines.slice(from, to),
    },
    letters: letters.slice(from, to),
    units: units.slice(start, end),
    lefts: lefts.slice(from, to),
    rights: rights.slice(from, to),
    gap: gapOf(letters.slice(from, to)) ?? block.gap,
  };
}

/** Of several paragraphs, each ends elsewhere: those of three lines and more tell how all are aligned. */
export function alignmentOfParagraphs({ lines, info, flow, style }: OldBlock): TextBlock['align'] {
  const begins = flow.starts.flatMap((start, line) => (line && flow.text[start - 1] !== '\n' ? [] : line));
  if (info.align !== 'left' || begins.length < 2) return info.align;
  const long = begins.map((from, at) => lines.slice(from, begins[at + 1])).filter(({ length }) => length > 2);
  return long.length && long.every(own => alignmentOf(own, style.u) === 'justify') ? 'justify' : 'left';
}

/** `isSpread`: the line is justified, so even a single space between two words may be as wide as a gap. */
function lettersOfLine(line: FragmentLine, index: number, u: Point, isSpread: boolean): OldLetter[] {
  const letters: OldLetter[] = [];
  let ahead: OldLetter['glyphs'] = [];
  const [lineStart] = line.fromRight ? extentAsRead(line, u) : [dot(line.origin, u)];
  const cells = partLeaders(line.cells);
  const placeOf = line.seen && placesAsRead(cells, u, !!line.fromRight);
  for (const [at, cell] of cells.entries()) {
    const { text, run, glyph } = cell;
    // A space that nobody sees would part the letters around it once they are written anew.
    if (text === '' && glyph?.text === ' ') continue;
    const glyphs = glyph ? [{ glyph, run }] : [];
    const last = letters.at(-1);
    if (text === '' && isAccentOf(cells[at + 1], cell)) ahead = glyphs;
    else if (text === '' && last) last.glyphs.push(...glyphs);
    else {
      const from = ahead[0]?.glyph ?? glyph;
      const all = [...ahead, ...glyphs];
      const place = placeOf?.(cell);
      const start = place?.from ?? (from && !placeOf ? dot(from.origin, u) : (last?.to ?? lineStart));
      const end =
        place?.to ?? all.reduce((end, { glyph, run }) => Math.max(end, dot(glyphEnd(glyph, run.style), u)), start);
      const raised = { rise: riseOf(cell, line, true), isRaised: riseOf(cell, line) !== 0 };
      const letter = { text, line: index, glyphs: all, run, from: start, to: end, ...raised };
      if (place) Object.assign(letter, { left: place.left });
      if (last) Object.assign(last, { to: start, next: letter });
      letters.push(letter);
      ahead = [];
    }
  }
  const spaces = letters.filter(letter => isBlank(letter.text));
  // Of one or two, all may be wide.
  const usual = Math.min(usualGap(letters), isSpread || spaces.length > 2 ? Infinity : 0.45 * line.style.fs);
  for (const space of spaces) space.isWide = widthOf(space) > 1.8 * usual;
  // A line of a text may begin with a date.
  const isItem = LIST_ITEM.test(lineText(line.cells)) && !/^\s*\d+\s/.test(lineText(line.cells));
  if (spaces[0] && isItem) spaces[0].isWide = true;
  return letters;
}

interface ReadPlace {
  from: number;
  to: number;
  left: number;
}

/** Where letters of Arabic or Hebrew would stand, and those among them, if all were read the same way. */
function placesAsRead(cells: readonly TextCell[], u: Point, fromRight: boolean) {
  const seen = ({ glyph, run }: TextCell): [number, number][] =>
    glyph ? [[dot(glyph.origin, u), dot(glyphEnd(glyph, run.style), u)]] : [];
  const places = new Map<TextCell, ReadPlace>();
  const put = (part: readonly TextCell[], turn: (place: [number, number]) => [number, number]) => {
    for (const cell of part)
      for (const place of seen(cell)) {
        const [from, to] = turn(place);
        places.set(cell, { from, to, left: place[0] });
      }
  };
  const turned = ([from, to]: [number, number]): [number, number] => [-to, -from];
  put(cells, fromRight ? turned : place => place);
  for (const [start, end] of turnedStretches(cells, fromRight ? 'right' : 'left')) {
    const part = cells.slice(start, end);
    const ends = part.flatMap(seen).flat();
    const sum = Math.min(...ends) + Math.max(...ends);
    put(part, ([from, to]) => (fromRight ? [from - sum, to - sum] : [sum - to, sum - from]));
  }
  return (cell: TextCell) => places.get(cell);
}

const widthOf = ({ from, to }: OldLetter) => to - from;

/**
 * The space of the last line, which is rarely spread; a paragraph may go on on the next page though. If it is a single
 * word, the narrow ones of the others come nearest, unless the font itself has one that is narrower.
 */
function gapOf(lines: readonly OldLetter[][]): number | undefined {
  const all = lines.map(usualGap);
  const gaps = all.filter(gap => gap > 0).sort((a, b) => a - b);
  const ranked = (share: number) => gaps[Math.floor((gaps.length - 1) * share)] as number;
  return gaps.length ? Math.min(all.at(-1) || Math.min(ranked(0.25), fontGap(lines)), ranked(0.5)) : undefined;
}

/** Of most fonts; some write no spaces, or give them no width. */
const LEAST_SPACE = 0.2;

function fontGap(lines: readonly OldLetter[][]): number {
  const space = lines.flat().find(({ text, isWide, glyphs }) => text === ' ' && !isWide && glyphs.length === 1);
  const [{ glyph, run } = {}] = space?.glyphs ?? [];
  return glyph && run && glyph.width > LEAST_SPACE * run.style.fs ? glyph.width : Infinity;
}

/** The middle one of the spaces between words; 0 when there is none. */
function usualGap(letters: readonly OldLetter[]): number {
  const gaps = letters
    .filter(({ text, isWide, next }) => isBlank(text) && !isWide && next && !isBlank(next.text))
    .map(widthOf);
  return gaps.sort((a, b) => a - b)[Math.floor((gaps.length - 1) / 2)] ?? 0;
}

/** Some programs draw the accent first: its text is then in the cell of the letter. */
const isAccentOf = (letter: TextCell | undefined, accent: TextCell) =>
  Boolean(letter?.glyph && accent.glyph && letter.text && letter.text !== letter.glyph.text && accent.glyph.text);

function lettersOfFlow(lines: readonly OldLetter[][], { starts, text }: TextFlow): (OldLetter | undefined)[] {
  const units = new Array<OldLetter | undefined>(text.length).fill(undefined);
  for (const [index, letters] of lines.entries()) {
    let at = starts[index] as number;
    // The hyphen at the end of a line is no part of the running text: the next line takes its place.
    const end = starts[index + 1] ?? text.length;
    for (const letter of letters)
      for (let unit = 0; unit < letter.text.length && at < end; unit++) units[at++] = letter;
  }
  return units;
}
