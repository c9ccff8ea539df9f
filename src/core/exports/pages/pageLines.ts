import { heaviest } from '../../../shared/heaviest';
import {
  applyMatrix,
  centerOf,
  dot,
  intersect,
  isInRect,
  type Matrix,
  type Point,
  type Rect,
  vectorBetween,
} from '../../geometry/geometry';
import { lettersUnderBoxes } from '../../pageObjects/lettersUnderBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import type { CellPlace } from '../../tables/cellPlace';
import type { CellFinder } from '../../tables/findDrawnTables';
import { boundsOfGlyphs } from '../../text/boundsOfGlyphs';
import { isBold, isVisible } from '../../text/fragmentStyle';
import { buildLines, type FragmentLine, fontsWithSpaces } from '../../text/lines/buildLines';
import { isBlank, SPACE_GAP } from '../../text/lines/cells';
import { FROM_RIGHT } from '../../text/lines/fromRight';
import { isVowel } from '../../text/lines/readCells';
import { isPageFromRight } from '../../text/lines/readingOrder';
import type { FragmentStyle, PageText, PlacedGlyph, TextCell, TextFragment } from '../../text/pageText';
import { asRead } from '../../text/plainText';
import { isUntoldLetter } from '../../text/unreadableWords';
import type { DocxLine, LineTag } from './exportPage';
import { columnStarts, type Look, lineSegments, markCells, type Stretch, sameLook } from './segments';
import { numberedLabel, type TaggedContent, wordRoleOf } from './taggedContent';
import { levelled, type UprightPage } from './uprightPage';
import { windowsFontOf, wordColor } from './windowsLook';

export type PageTags = ReadonlyMap<number, TaggedContent>;

/** With its baseline. */
export interface PlacedStretch extends Stretch {
  y: number;
  /** Of the larger letters that it touches in its line, such as those before the sign of a note. */
  lineY?: number;
  /** How much higher than `y` it is seen. */
  rise?: number;
  size: number;
  glyphs: number;
  /** How many of them stand nearer to the one before than that is wide. */
  kerns?: number;
  content?: TaggedContent | undefined;
}

interface OpenLine {
  y: number;
  size: number;
  stretches: PlacedStretch[];
}

/**
 * Text that is seen, and recognised text wherever nothing seen lies over it. It also takes the place of letters that their font
 * doesn't tell.
 */
export function readableRuns({ runs, allRuns }: PageText): TextFragment[] {
  const unseen = allRuns.filter(run => !isVisible(run.style));
  if (!unseen.length) return runs;
  const boxes = runs.map(run => boundsOfGlyphs(run.glyphs, run.style));
  const untold = runs.flatMap(({ cells }) => cells.filter(isUntoldLetter).map(middleOf));
  const replaced = new Set<TextCell>();
  const changed = new Set<TextFragment>();
  const recognised = unseen.filter(run => {
    const box = boundsOfGlyphs(run.glyphs, run.style);
    const isBetter = untold.some(middle => isInRect(middle, box));
    // Other letters of the same word may be of a font that tells them.
    const near = isBetter ? runs.filter((_, at) => intersect(boxes[at] as Rect, box)) : [];
    for (const cell of near.flatMap(({ cells }) => cells).filter(cell => isInRect(middleOf(cell), box))) {
      replaced.add(cell);
      changed.add(cell.run);
    }
    const center = centerOf(box);
    return isBetter || !boxes.some(box => isInRect(center, box));
  });
  // What is left there of such letters, such as a space at the end of the line, says nothing.
  const isGone = (cell: TextCell) => replaced.has(cell) || (changed.has(cell.run) && isUntoldLetter(cell));
  return [...withoutCells(runs, isGone), ...recognised];
}

/** The text of a page without letters in these areas that no font tells: another format would show signs that mean nothing. */
export const withoutUntold = (runs: readonly TextFragment[], areas: readonly Rect[]): TextFragment[] =>
  withoutCells(runs, cell => isUntoldLetter(cell) && areas.some(area => isInRect(middleOf(cell), area)));

/** The same without blanks there, such as those of hidden letters. */
export const withoutBlanks = (runs: readonly TextFragment[], areas: readonly Rect[]): TextFragment[] =>
  withoutCells(runs, cell => isBlank(cell.text) && areas.some(area => isInRect(middleOf(cell), area)));

/** A fragment that loses some in its midst falls into pieces, between which others may stand. */
function withoutCells(runs: readonly TextFragment[], isGone: (cell: TextCell) => boolean): TextFragment[] {
  return runs.flatMap(run => {
    if (!run.cells.some(isGone)) return run;
    const pieces: TextCell[][] = [[]];
    for (const cell of run.cells) {
      if (isGone(cell)) pieces.push([]);
      else pieces.at(-1)?.push(cell);
    }
    return pieces.flatMap(cells => {
      const glyphs = cells.flatMap(({ glyph }) => glyph ?? []);
      return glyphs.length ? withCells({ ...run, glyphs: glyphs as typeof run.glyphs }, cells) : [];
    });
  });
}

function withCells({ actual: _, ...run }: TextFragment, cells: readonly TextCell[]): TextFragment {
  const shown: TextFragment = run;
  shown.cells = cells.map(cell => ({ ...cell, run: shown })) as typeof run.cells;
  return shown;
}

const middleOf = ({ glyph, run: { style } }: TextCell): Point =>
  glyph ? centerOf(boundsOfGlyphs([glyph], style)) : [Number.NaN, Number.NaN];

/** The same with blanks for the letters that a box hides: in another format they would be seen again. */
export function exportedRuns(text: PageText, page: PDFPage): TextFragment[] {
  const hidden = lettersUnderBoxes(text, page);
  const runs = readableRuns(text);
  if (!hidden.size) return runs;
  return runs.map(run => {
    // What was written once more over the box is seen.
    const isGone = (glyph: PlacedGlyph | undefined) => glyph && hidden.has(glyph);
    const gone = new Set(
      run.glyphs.filter((glyph, at) => isGone(glyph) && run.shadows.every(({ glyphs }) => isGone(glyphs[at]))),
    );
    if (!gone.size) return run;
    const blanked = (cell: TextCell) => (cell.glyph && gone.has(cell.glyph) ? { ...cell, text: ' ' } : cell);
    return withCells(run, run.cells.map(blanked));
  });
}

/** From the top down. `tags` are those of its marked contents, and `cellAt` tells the cells of drawn tables. */
export const pageLines = (
  runs: readonly TextFragment[],
  page: UprightPage,
  tags: PageTags = new Map(),
  cellAt?: CellFinder,
): DocxLine[] => linesOf(stretchesOf(runs, page, tags, cellAt));

export function linesOf(stretches: Iterable<PlacedStretch>): DocxLine[] {
  const labels: ItemLabels = new Map();
  const lines: OpenLine[] = [];
  for (const stretch of stretches) {
    const { content, text, size, lineY: y = stretch.y } = stretch;
    if (content && wordRoleOf(content.roles) === 'label') {
      const item = content.listItem?.item ?? '';
      labels.set(item, { text: (labels.get(item)?.text ?? '') + text, y });
      continue;
    }
    // A brace as high as several lines belongs to one of them.
    const reach = (line: OpenLine) => Math.min(Math.max(line.size, size) / 2, line.size, size);
    const line = lines.find(line => Math.abs(line.y - y) < reach(line) && !isOfLineBeside(line, stretch));
    if (line) {
      line.stretches.push(stretch);
      line.size = Math.max(line.size, size);
    } else if (text.trim()) lines.push({ y, size, stretches: [stretch] });
  }
  const starts = columnStarts(lines);
  markCells(lines);
  const fromRight = isPageFromRight(lines.flatMap(({ stretches }) => stretches));
  return lines.sort((a, b) => b.y - a.y).flatMap(line => finishLine(line, labels, starts, fromRight));
}

/** Beside large letters, such as a name at the head of a letter, two lines of small ones may stand one over the other. */
const isOfLineBeside = (line: OpenLine, { x, width, y, size }: PlacedStretch) =>
  line.size > LARGER * size &&
  line.stretches.some(
    other =>
      line.size > LARGER * other.size &&
      Math.abs(other.y - y) > Math.min(other.size, size) / 2 &&
      Math.min(other.x + other.width, x + width) - Math.max(other.x, x) > Math.min(other.width, width) / 2,
  );
const LARGER = 1.2;

/** As Word counts. */
const halfPoints = (size: number) => Math.round(size * 2) / 2;

/** The larger letters that a stretch touches on either side. */
function largerBeside(stretches: readonly PlacedStretch[], index: number) {
  const { x, width, size } = stretches[index] as PlacedStretch;
  return [stretches[index - 1], stretches[index + 1]].find(
    other =>
      other && size < 0.8 * other.size && Math.max(x - other.x - other.width, other.x - x - width) < 0.3 * other.size,
  );
}

/** With the size of each, and small letters that touch larger ones above or below their baseline. */
function withSizes(stretches: readonly PlacedStretch[]): PlacedStretch[] {
  const sorted = stretches.toSorted((a, b) => a.x - b.x);
  return sorted.map((stretch, index) => {
    const { y, rise = 0, size, look } = stretch;
    const large = largerBeside(sorted, index);
    const up = large ? (y + rise - large.y - (large.rise ?? 0)) / large.size : 0;
    if (!look) return stretch;
    if (!large || (up < 0.15 && up > -0.08)) {
      return look.size === halfPoints(size) ? stretch : { ...stretch, look: { ...look, size: halfPoints(size) } };
    }
    return {
      ...stretch,
      size: large.size,
      look: { ...look, size: halfPoints(large.size), script: up > 0 ? 'super' : 'sub' },
    };
  });
}

function finishLine(
  { y, stretches }: OpenLine,
  labels: ItemLabels,
  starts: readonly number[],
  fromRight: boolean,
): DocxLine[] {
  const sized = withSizes(stretches);
  const size = mostOf(sized, stretch => stretch.size) ?? 0;
  const segments = lineSegments(sized, size, starts, fromRight);
  if (!segments.length) return [];
  const count = (holds: (stretch: PlacedStretch) => unknown) =>
    stretches.reduce((sum, stretch) => sum + (holds(stretch) ? stretch.glyphs : 0), 0);
  const half = count(() => true) / 2;
  const kerns = stretches.reduce((sum, stretch) => sum + (stretch.kerns ?? 0), 0);
  const color = mostOf(stretches, ({ look }) => look?.color);
  const font = mostOf(stretches, ({ look }) => look?.font);
  const spacing = mostOf(stretches, ({ look }) => look?.spacing);
  const tag = tagOf(stretches, labels);
  if (segments.length > 1) {
    for (const segment of segments) {
      const own = stretches.filter(({ x }) => x >= segment.x && x <= segment.x + segment.width);
      const tag = tagOf(own, labels);
      if (tag) segment.tag = tag;
    }
  }
  return [
    {
      y,
      size,
      bold: count(({ look }) => look?.bold) > half,
      segments,
      ...(color && { color }),
      ...(font && { font }),
      ...(spacing && { spacing }),
      ...(kerns && { kerns }),
      ...(count(({ look }) => look?.italic) > half && { italic: true }),
      ...(tag && { tag }),
    },
  ];
}

/** By their items, with the line in which they stand. */
type ItemLabels = Map<string, { text: string; y: number }>;

/** What most of the glyphs have. */
function mostOf<Value>(stretches: readonly PlacedStretch[], of: (stretch: PlacedStretch) => Value) {
  const [first] = stretches;
  const value = first && of(first);
  // Nearly all lines have one look.
  if (stretches.every(stretch => of(stretch) === value)) return value;
  return heaviest(stretches.map(stretch => [of(stretch), stretch.glyphs]));
}

function tagOf(stretches: readonly PlacedStretch[], labels: ItemLabels): LineTag | undefined {
  const roleOf = ({ content }: PlacedStretch) => content && wordRoleOf(content.roles);
  const role = mostOf(stretches, roleOf);
  const content = stretches.find(stretch => roleOf(stretch) === role)?.content;
  if (!role || role === 'label' || !content) return undefined;
  const { element, listItem } = content;
  if (role !== 'li' || !listItem) return { role, element };
  const { text, y } = labels.get(listItem.item) ?? {};
  const isBeside = y !== undefined && stretches.some(stretch => Math.abs(stretch.y - y) < stretch.size / 2);
  const isNumbered = listItem.numbered || numberedLabel(text?.trim() ?? '');
  return {
    role: isNumbered ? 'ol' : 'li',
    element,
    list: listItem.list ?? listItem.item,
    ...(text?.trim() && { label: isBeside ? text.trim() : '' }),
  };
}

/** What is beside the page, and text that doesn't run to the right, is left out. */
function* stretchesOf(
  runs: readonly TextFragment[],
  page: UprightPage,
  tags: PageTags,
  cellAt: CellFinder | undefined,
): Generator<PlacedStretch> {
  const looks = new Map<FragmentStyle, Look | undefined>();
  function lookOf(style: FragmentStyle) {
    if (!looks.has(style)) {
      const look = slopeOf(style, page.matrix) === undefined ? undefined : lookOfStyle(style);
      const spacing = spacingOf(style) * page.unit;
      if (look) look.size = halfPoints(sizeOf(style, page));
      if (look && spacing) look.spacing = Math.round(spacing * 20) / 20;
      looks.set(style, look);
    }
    return looks.get(style);
  }
  const spaced = fontsWithSpaces(runs.filter(({ style }) => isVisible(style)));
  for (const line of buildLines(runs)) yield* stretchesOfLine(line, page, tags, lookOf, cellAt, spaced);
}

/** Scans lie askew by a few degrees, and recognised text follows them. */
const MOST_SLOPE = 0.12;

/** How much a line rises on its way; undefined for one that doesn't run to the right. */
export function slopeOf({ u }: Pick<FragmentStyle, 'u'>, [a, b, c, d]: Matrix): number | undefined {
  const [x, y] = [a * u[0] + c * u[1], b * u[0] + d * u[1]];
  return x > 0 && Math.abs(y) <= MOST_SLOPE * x ? y / x : undefined;
}

/** It runs neither across the page nor up or down. */
export function isSlanted({ u }: Pick<FragmentStyle, 'u'>) {
  const [x, y] = [Math.abs(u[0]), Math.abs(u[1])];
  return Math.min(x, y) > MOST_SLOPE * Math.max(x, y);
}

/** Where the baseline of a glyph would be if its page lay straight. */
export function levelOf({ origin, place }: PlacedGlyph, style: FragmentStyle, page: UprightPage): number {
  if (isAskew(style, page)) return levelled(place, page)[1];
  const [x, y] = applyMatrix(page.matrix, origin);
  return y - (x - page.width / 2) * (slopeOf(style, page.matrix) ?? 0);
}

/** How much higher a glyph is seen than its baseline: programs raise the number of a note in this way or another. */
export const riseOf = ({ origin, place }: PlacedGlyph, { n }: FragmentStyle, { unit }: UprightPage) =>
  dot(vectorBetween(origin, place), n) * unit;

/** Between the sizes of recognised lines that have one, as a share of it. */
const SAME_READ = 0.08;

/** Recognised lines of nearly the usual size have that one. */
function sizeOf(style: FragmentStyle, { unit, readSize = 0 }: UprightPage): number {
  const size = style.fs * unit;
  return Math.abs(size - readSize) < SAME_READ * readSize && !isVisible(style) ? readSize : size;
}

/** Recognised text is written level, each word higher or lower than the one before. */
const isAskew = (style: FragmentStyle, { slope }: UprightPage) => !!slope && !isVisible(style);

/** Where a glyph begins once its page lies straight. */
export const startOf = ({ origin, place }: PlacedGlyph, style: FragmentStyle, page: UprightPage): Point =>
  isAskew(style, page) ? levelled(place, page) : applyMatrix(page.matrix, origin);

/** In shares of the font size: less is not seen, and may only fill a line. */
const LEAST_SPACING = 0.05;

/** How far its letters stand apart. */
function spacingOf({ tc, tz, sx, apart, fs }: FragmentStyle) {
  const spacing = tc * (tz / 100) * sx + apart;
  return spacing > LEAST_SPACING * fs ? spacing : 0;
}

export function lookOfStyle(style: FragmentStyle): Look {
  const { name, isHeavy, isItalic } = lookOfFont(style.font);
  const color = wordColor(style.fill.rgb);
  const look: Look = { font: name };
  if (color) look.color = color;
  if (isHeavy || isBold(style)) look.bold = true;
  if (isItalic) look.italic = true;
  return look;
}

const looksOfFonts = new WeakMap<FontInfo, ReturnType<typeof lookOfFont>>();

/** Asked for each operation that shows text. */
function lookOfFont(font: FontInfo): { name: string; isHeavy: boolean; isItalic: boolean } {
  const { baseFont, weight, italic } = font;
  const look = looksOfFonts.get(font) ?? {
    name: windowsFontOf(font),
    isHeavy: weight >= 600 || /gras/i.test(baseFont),
    isItalic: italic || /italic|oblique/i.test(baseFont),
  };
  looksOfFonts.set(font, look);
  return look;
}

/** In text sizes: a smaller step back is none. */
const LEAST_KERN = 0.012;
/** A step of more text sizes than this leads to another stretch. */
const GAP = 1;
/** In text sizes. */
const [WIDE_SPACE, SAME_LEVEL] = [0.8, 0.01];

class OpenStretch {
  text = '';
  width = 0;
  inked = 0;
  glyphs = 0;
  kerns = 0;
  constructor(
    readonly from: number,
    public x: number,
    readonly y: number,
    readonly rise: number,
    readonly size: number,
    readonly look: Look,
    readonly run: TextFragment,
    readonly content: TaggedContent | undefined,
    readonly cell: CellPlace | undefined,
    readonly isApart: boolean,
  ) {}
}

/** Specks beside the text are read as signs, and make no column. */
const WORD = /[\p{L}\p{N}\p{Sc}]/u;
const MINUS = /^[-−]$/;

/** It makes few objects: large files have millions of glyphs. */
function stretchesOfLine(
  { cells }: FragmentLine,
  page: UprightPage,
  tags: PageTags,
  lookOf: (style: FragmentStyle) => Look | undefined,
  cellAt: CellFinder | undefined,
  spaced: ReadonlySet<FontInfo>,
): PlacedStretch[] {
  const { matrix, view, unit } = page;
  const [a, b, c, d, e, f] = matrix;
  const stretches: PlacedStretch[] = [];
  let open: OpenStretch | undefined;
  /** The first of those that stand before their letter. */
  let vowels: number | undefined;
  let word: { end: number; cell: CellPlace | undefined } = { end: 0, cell: undefined };
  /** Where the letters of a recognised word stand is guessed: its middle tells the cell of them all. */
  function cellOfWord(at: number) {
    if (at < word.end) return word.cell;
    const first = cells[at] as TextCell;
    let [last, end] = [first, at + 1];
    for (let next = cells[end]; first.text !== ' ' && next?.glyph && next.text !== ' '; next = cells[end]) {
      last = next;
      end++;
    }
    const [x, y] = startOf(first.glyph as PlacedGlyph, first.run.style, page);
    const [lastX] = startOf(last.glyph as PlacedGlyph, last.run.style, page);
    const width = lastX + (last.glyph as PlacedGlyph).advance * unit - x;
    word = { end, cell: cellAt?.(x + width / 2, y + (first.run.style.fs * unit) / 3) };
    return word.cell;
  }
  /** Recognised lines have one wide space from a column to the next. */
  const isWide = ({ text, glyph, run: { style } }: TextCell) =>
    text === ' ' && !!glyph && glyph.advance * unit > WIDE_SPACE * sizeOf(style, page) && !isVisible(style);
  function wordAfter(at: number) {
    let word = '';
    for (const cell of cells.slice(at + 1)) {
      // It may stand a little before its amount.
      if (cell.text === ' ' && (isWide(cell) || !MINUS.test(word))) break;
      word += cell.text.trim();
    }
    return word;
  }
  /** Of the recognised text since the last such space. */
  let hasWord = false;
  let closed: { run: TextFragment; end: number } | undefined;
  function close(end: number) {
    if (open) {
      const { x, y, rise, size, look, width, inked, glyphs, kerns, run, content, cell, isApart } = open;
      const text = FROM_RIGHT.test(open.text) ? asRead(cells.slice(open.from, end)) : open.text;
      const stretch: PlacedStretch = {
        text,
        x,
        y,
        rise,
        width,
        inked,
        size,
        look,
        glyphs,
        kerns,
        content,
        // A bar is tagged as the text beside it, which may be that of another cell.
        cell: (run.boxes && cell) ?? content?.cell ?? cell,
        isApart,
      };
      const before = stretches.at(-1);
      if (before && closed?.run === run && closed.end === open.from && isTorn(before, stretch)) {
        stretches[stretches.length - 1] = joinedWord(before, stretch);
      } else stretches.push(stretch);
      closed = { run, end };
    }
    open = undefined;
  }

  /** Whether it touches the letters before, as high as they stand. */
  const isNextLetter = (open: OpenStretch, x: number, size: number, glyph: PlacedGlyph, style: FragmentStyle) =>
    Math.abs(x - open.x - open.width) < SPACE_GAP * size &&
    Math.abs(levelOf(glyph, style, page) - open.y) < SAME_LEVEL * size &&
    Math.abs(riseOf(glyph, style, page) - open.rise) < SAME_LEVEL * size;

  for (let at = 0; at < cells.length; at++) {
    const { glyph, run, text } = cells[at] as TextCell;
    if (!glyph) {
      if (open) open.text += text;
      continue;
    }
    if (isVowel(cells[at] as TextCell)) {
      vowels ??= at;
      continue;
    }
    const { style } = run;
    const look = lookOf(style);
    if (!look || !isSeen(glyph, style, view)) {
      close(at);
      continue;
    }
    const [left, bottom] = glyph.origin;
    let x = a * left + c * bottom + e;
    let y = b * left + d * bottom + f;
    if (isAskew(style, page)) [x, y] = levelled(glyph.place, page);
    const size = sizeOf(style, page);
    const end = x + (glyph.advance + style.apart) * unit;
    // The letter of a vowel that has the text of both.
    if (open && text === '' && FROM_RIGHT.test(open.text)) {
      const last = Math.max(open.x + open.width, end);
      open.x = Math.min(open.x, x);
      open.width = last - open.x;
      open.inked = open.width;
      continue;
    }
    if (hasWord && isWide(cells[at] as TextCell) && WORD.test(wordAfter(at))) {
      close(at);
      hasWord = false;
      continue;
    }
    const spaces = isVisible(style) ? typedGap(cells, at, unit, size) : 0;
    if (spaces) {
      if (open) open.text += ' ';
      close(at);
      at += spaces - 1;
      continue;
    }
    if (!isVisible(style)) hasWord ||= WORD.test(text);
    const isRead = cellAt && !isVisible(style);
    const cell = isRead ? cellOfWord(at) : cellAt?.(x + (glyph.advance * unit) / 2, y + size / 3);
    const goesOn =
      open &&
      // Office programs draw the parts of an Arabic word between its vowels one by one, and browsers each letter.
      (open.run.style === style ||
        (sameLook(open.look, look) && (vowels !== undefined || isNextLetter(open, x, size, glyph, style)))) &&
      open.run.mcid === run.mcid &&
      open.cell === cell &&
      Math.abs(x - open.x - open.width) <= GAP * size;
    if (!open || !goesOn) {
      const from = vowels ?? at;
      close(from);
      const content = run.mcid === undefined ? undefined : tags.get(run.mcid);
      const [y, rise] = [levelOf(glyph, style, page), riseOf(glyph, style, page)];
      const gap = cells[from - 1];
      const isApart = gap?.text === ' ' && !gap.glyph && spaced.has(gap.run.style.font) && spaced.has(style.font);
      open = new OpenStretch(from, x, y, rise, size, look, run, content, cell, isApart);
    }
    if (x - open.x < open.width - LEAST_KERN * size) open.kerns++;
    vowels = undefined;
    open.text += text;
    open.width = Math.max(end - open.x, open.width);
    if (text !== ' ') open.inked = open.width;
    open.glyphs++;
  }
  close(cells.length);
  const [first] = stretches;
  const style = cells[0]?.run.style;
  // Typed and recognised words may lack the space between them.
  const isTold = style && isVisible(style) && (style.font.family !== 'courier' || spaced.has(style.font));
  if (first && isTold) first.startsText = true;
  for (const [index, stretch] of stretches.entries()) {
    const large = largerBeside(stretches, index);
    // A line of the column beside may lie nearer to a raised sign than its own.
    if (large) stretch.lineY = large.y;
  }
  return stretches;
}

/** A text that is wider than its cell goes on in the next one, in the middle of a word or an amount. */
const isTorn = (before: PlacedStretch, { text, x, cell, size }: PlacedStretch) =>
  before.cell !== cell &&
  /\S$/.test(before.text) &&
  /^\S/.test(text) &&
  Math.abs(x - before.x - before.width) < SPACE_GAP * size;

/** In the cell that has most of it. */
const joinedWord = (before: PlacedStretch, next: PlacedStretch): PlacedStretch => ({
  ...before,
  text: before.text + next.text,
  width: next.x + next.width - before.x,
  inked: next.x + (next.inked ?? next.width) - before.x,
  glyphs: before.glyphs + next.glyphs,
  kerns: (before.kerns ?? 0) + (next.kerns ?? 0),
  cell: before.width > next.width ? before.cell : next.cell,
});

/** Browsers keep only those that don't part lines. */
const isSpace = (text: string | undefined) => text === ' ' || text === '\u00a0';

/** How many spaces lead from one column to the next, as in lists that programs print with letters of one width. */
function typedGap(cells: readonly TextCell[], from: number, unit: number, size: number): number {
  let [at, width] = [from, 0];
  for (; isSpace(cells[at]?.text); at++) width += (cells[at]?.glyph?.advance ?? 0) * unit;
  return at - from > 1 && width > GAP * size ? at - from : 0;
}

/** By the middle of the glyph's baseline. */
export function isSeen({ place, width }: PlacedGlyph, { u }: FragmentStyle, [x1, y1, x2, y2]: Rect) {
  const x = place[0] + (u[0] * width) / 2;
  const y = place[1] + (u[1] * width) / 2;
  return x >= x1 && x <= x2 && y >= y1 && y <= y2;
}
