import { applyMatrix, centerOf, isInRect, type Matrix, type Rect } from '../../document/geometry';
import { boundsOfGlyphs } from '../../text/boundsOfGlyphs';
import { buildLines, type FragmentLine } from '../../text/buildLines';
import { isBold, isVisible } from '../../text/fragmentStyle';
import type { FragmentStyle, PageText, TextCell, TextFragment } from '../../text/pageText';
import { asRead } from '../../text/plainText';
import type { DocxLine, LineTag } from './exportPage';
import { type Look, lineSegments, type Stretch } from './segments';
import { numberedLabel, type TaggedContent, wordRoleOf } from './taggedContent';
import type { UprightPage } from './uprightPage';
import { windowsFontName, wordColor } from './windowsLook';

type Tags = ReadonlyMap<number, TaggedContent>;

export interface PlacedStretch extends Stretch {
  y: number;
  size: number;
  look: Look;
  glyphs: number;
  content: TaggedContent | undefined;
  /** The text that goes on in it. */
  line: FragmentLine;
}

interface OpenLine {
  y: number;
  size: number;
  stretches: PlacedStretch[];
}

/** Text that is seen, and recognised text of scans wherever nothing seen lies over it. */
export function readableRuns({ runs, allRuns }: PageText): TextFragment[] {
  const unseen = allRuns.filter(run => !isVisible(run.style));
  if (!unseen.length) return runs;
  const boxes = runs.map(run => boundsOfGlyphs(run.glyphs, run.style));
  const isCovered = (run: TextFragment) => {
    const center = centerOf(boundsOfGlyphs(run.glyphs, run.style));
    return boxes.some(box => isInRect(center, box));
  };
  return [...runs, ...unseen.filter(run => !isCovered(run))];
}

/** From the top down. `tags` are those of its marked contents. */
export function pageLines(runs: readonly TextFragment[], page: UprightPage, tags: Tags = new Map()): DocxLine[] {
  const labels = new Map<string, string>();
  const lines: OpenLine[] = [];
  for (const stretch of stretchesOf(runs, page, tags)) {
    const { content, text, y, size } = stretch;
    if (content && wordRoleOf(content.roles) === 'label') {
      const item = content.listItem?.item ?? '';
      labels.set(item, (labels.get(item) ?? '') + text);
      continue;
    }
    const line = lines.find(line => Math.abs(line.y - y) < Math.max(line.size, size) / 2);
    if (line) {
      line.stretches.push(stretch);
      line.size = Math.max(line.size, size);
    } else if (text.trim()) lines.push({ y, size, stretches: [stretch] });
  }
  return lines.sort((a, b) => b.y - a.y).flatMap(line => finishLine(line, labels));
}

function finishLine({ y, size, stretches }: OpenLine, labels: ReadonlyMap<string, string>): DocxLine[] {
  const segments = lineSegments(stretches, size);
  if (!segments.length) return [];
  const count = (holds: (stretch: PlacedStretch) => unknown) =>
    stretches.reduce((sum, stretch) => sum + (holds(stretch) ? stretch.glyphs : 0), 0);
  const half = count(() => true) / 2;
  const color = mostOf(stretches, ({ look }) => look.color);
  const font = mostOf(stretches, ({ look }) => look.font);
  const tag = tagOf(stretches, labels);
  return [
    {
      y,
      size,
      bold: count(({ look }) => look.bold) > half,
      segments,
      ...(color && { color }),
      ...(font && { font }),
      ...(count(({ look }) => look.italic) > half && { italic: true }),
      ...(tag && { tag }),
    },
  ];
}

/** What most of the glyphs have; of equals, the first. */
function mostOf<Value>(stretches: readonly PlacedStretch[], of: (stretch: PlacedStretch) => Value): Value | undefined {
  const counts = new Map<Value, number>();
  for (const stretch of stretches) counts.set(of(stretch), (counts.get(of(stretch)) ?? 0) + stretch.glyphs);
  const [first, ...others] = counts;
  return first && others.reduce((most, entry) => (entry[1] > most[1] ? entry : most), first)[0];
}

function tagOf(stretches: readonly PlacedStretch[], labels: ReadonlyMap<string, string>): LineTag | undefined {
  const roleOf = ({ content }: PlacedStretch) => content && wordRoleOf(content.roles);
  const role = mostOf(stretches, roleOf);
  const content = stretches.find(stretch => roleOf(stretch) === role)?.content;
  if (!role || role === 'label' || !content) return undefined;
  const { element, listItem } = content;
  if (role !== 'li' || !listItem) return { role, element };
  const isNumbered = listItem.numbered || numberedLabel(labels.get(listItem.item) ?? '');
  return isNumbered ? { role: 'ol', element, list: listItem.list ?? listItem.item } : { role, element };
}

/** What is beside the page, and text that doesn't run to the right, is left out. */
export function* stretchesOf(
  runs: readonly TextFragment[],
  page: UprightPage,
  tags: Tags = new Map(),
): Generator<PlacedStretch> {
  const looks = new Map<FragmentStyle, Look | undefined>();
  function lookOf(style: FragmentStyle) {
    if (!looks.has(style)) looks.set(style, runsToTheRight(style, page.matrix) ? describe(style) : undefined);
    return looks.get(style);
  }
  for (const line of buildLines(runs)) yield* stretchesOfLine(line, page, tags, lookOf);
}

function runsToTheRight({ u }: FragmentStyle, [a, b, c, d]: Matrix) {
  const [x, y] = [a * u[0] + c * u[1], b * u[0] + d * u[1]];
  return x > 0 && Math.abs(y) <= 0.02 * Math.hypot(x, y);
}

function describe(style: FragmentStyle): Look {
  const { baseFont, family, weight, italic } = style.font;
  const color = wordColor(style.fill.rgb);
  return {
    font: windowsFontName(baseFont, family),
    ...(color && { color }),
    ...((isBold(style) || weight >= 600 || /gras/i.test(baseFont)) && { bold: true }),
    ...((italic || /italic|oblique/i.test(baseFont)) && { italic: true }),
  };
}

/** A step of more text sizes than this leads to another stretch. */
const GAP = 1;

function* stretchesOfLine(
  line: FragmentLine,
  { matrix, view, unit }: UprightPage,
  tags: Tags,
  lookOf: (style: FragmentStyle) => Look | undefined,
): Generator<PlacedStretch> {
  let open: { cells: TextCell[]; stretch: PlacedStretch; style: FragmentStyle } | undefined;
  function* close() {
    if (open) yield { ...open.stretch, text: asRead(open.cells) };
    open = undefined;
  }

  for (const cell of line.cells) {
    const { glyph, run } = cell;
    const { style } = run;
    if (!glyph) {
      open?.cells.push(cell);
      continue;
    }
    const look = lookOf(style);
    if (!look || !isSeen(glyph.place, glyph.width, style, view)) continue;
    const [x, y] = applyMatrix(matrix, glyph.origin);
    const width = Math.max(glyph.advance * unit, 0);
    const content = run.mcid === undefined ? undefined : tags.get(run.mcid);
    const gap = open ? x - open.stretch.x - open.stretch.width : 0;
    const size = style.fs * unit;
    if (!open || open.style !== style || open.stretch.content !== content || Math.abs(gap) > GAP * size) {
      yield* close();
      const stretch = { text: '', x, y, width, size, look, glyphs: 0, content, cell: content?.cell, line };
      open = { cells: [], stretch, style };
    }
    open.cells.push(cell);
    open.stretch.width = Math.max(x + width - open.stretch.x, open.stretch.width);
    open.stretch.glyphs++;
  }
  yield* close();
}

/** By the middle of the glyph's baseline. */
function isSeen([x, y]: readonly [number, number], width: number, { u }: FragmentStyle, view: Rect) {
  return isInRect([x + (u[0] * width) / 2, y + (u[1] * width) / 2], view);
}
