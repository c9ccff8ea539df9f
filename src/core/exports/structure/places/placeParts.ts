import { heaviest } from '../../../../shared/heaviest';
import { endOf } from '../../pages/segments';
import type { ColumnPart, PlacedBox, PlacedImage } from '../columnItems';
import { type BodyLine, extentOf } from '../decorateLines';
import type { ColumnEdges, ParagraphBlock } from '../exportStructure';
import { type Draft, isDraft } from '../paragraphs';
import { firstWordWidth, textOf, widthOf } from '../runs';
import { FURTHEST } from './borders';
import type { DraftFrame } from './frames';
import { bottomOfLine, pitchOf, topOfLine } from './lineRoom';
import { type PlacedLine, placeText } from './textPlace';

/** What a frame takes whose paragraphs are too different to stand in it, in points. */
const BORDER = 3;

/** Where a part begins and ends. */
export function heightsOf(part: ColumnPart, pitch: number): [top: number, bottom: number] {
  if (!isDraft(part)) return [part.rect[3], part.rect[1]];
  const { block, frame } = part;
  const [top, bottom] = heightsOfText(part, pitch);
  if (frame) return [frame.first === part ? frame.rect[3] : top, frame.last === part ? frame.rect[1] : bottom];
  if (block.box) return [top + BORDER, bottom - BORDER];
  const { above = top, below = bottom } = rulesOf(part, top, bottom);
  return [Math.max(top, above), Math.min(bottom, below)];
}

/** The heights of the lines above and below a paragraph, as near to its text as they can be drawn. */
function rulesOf({ block, lines }: Draft, top: number, bottom: number) {
  const above = block.ruleAbove && lines[0]?.ruleHeights?.above;
  const below = block.ruleBelow && lines.at(-1)?.ruleHeights?.below;
  return {
    above: above ? Math.min(above, top + FURTHEST) : undefined,
    below: below ? Math.max(below, bottom - FURTHEST) : undefined,
  };
}

function heightsOfText({ block, lines }: Draft, pitch: number): [top: number, bottom: number] {
  const [first, last] = [lines[0] as BodyLine, lines.at(-1) as BodyLine];
  return [topOfLine(first, block.pitch ?? pitch), bottomOfLine(last, block.pitch ?? pitch)];
}

/** From the text to the lines around it. */
function paddingOf(draft: Draft, pitch: number): ParagraphBlock['padding'] {
  if (!draft.frame) {
    const [top, bottom] = heightsOfText(draft, pitch);
    const { above, below } = rulesOf(draft, top, bottom);
    return { ...(above && { top: above - top }), ...(below && { bottom: bottom - below }) };
  }
  const { rect, edges, first, last } = draft.frame;
  const [top, bottom] = [heightsOfText(first, pitch)[0], heightsOfText(last, pitch)[1]];
  return { left: edges.left - rect[0], right: rect[2] - edges.right, top: rect[3] - top, bottom: bottom - rect[1] };
}

type Floating = (PlacedImage & { place: { text: string } }) | PlacedBox;

/** A picture or a framed text beside the text. */
export const takesNoLine = (part: ColumnPart): part is Floating => 'place' in part && !!part.place.text;

/** Of what is a paragraph. */
const placeOf = (part: ColumnPart) => (isDraft(part) ? part.block : part.kind === 'table' ? undefined : part.place);

/** Gives each part of a column the room above it, from `top` down. */
export function spaceParts(parts: readonly ColumnPart[], top: number, pitch: number): void {
  let below = top;
  let before: ColumnPart | undefined;
  let beside: Floating[] = [];
  for (const part of parts) {
    if (takesNoLine(part)) {
      if (part.kind === 'box') spaceParts(part.drafts, part.rect[3], pitch);
      // What begins above the text, such as a logo or a ground, belongs to the page.
      if (part.rect[3] < top) beside.push(part);
      continue;
    }
    if (isDraft(part)) {
      const own = pitchOf(part.lines);
      if (own && Math.abs(own - pitch) > 0.02 * pitch) part.block.pitch = own;
    }
    const [upper, lower] = heightsOf(part, pitch);
    const room = below - upper;
    const above = before && placeOf(before);
    if (beside.length && room > 0.5 && above) {
      // Not all programs measure from below the room above a paragraph: it has none where a picture belongs to it.
      above.spaceBelow = room;
    } else if (isDraft(part)) {
      const { block, lines } = part;
      if (room > 0.5) block.space = room;
      // Lines that stand nearer to each other than others do.
      else if (room < -0.5 && lines.length === 1)
        block.pitch = Math.max(0.8, (block.pitch ?? pitch) + room / block.size);
    } else if (room > 0.5) {
      if (part.kind === 'image') part.place.space = room;
      else if (above) above.spaceBelow = room;
      else if (part.kind === 'table') part.table.space = room;
    }
    const { space = 0 } = placeOf(part) ?? { space: 1 };
    if (!space) for (const { place, rect } of beside) place.below = upper - rect[3];
    beside = [];
    below = lower;
    before = part;
  }
  for (const part of parts) {
    if (!isDraft(part)) continue;
    const { block, frame } = part;
    if (frame || (!block.box && (block.ruleAbove || block.ruleBelow))) block.padding = paddingOf(part, pitch);
  }
}

/** In points. Word draws the lines of paragraphs with the same indent once, around all of them. */
const APART = 0.1;

const isRuled = ({ block, frame }: Draft) => !frame && !!(block.ruleAbove || block.ruleBelow);

/** Lets the parts of a column stand where they do between its edges. */
export function indentParts(parts: readonly ColumnPart[], edges: ColumnEdges, isJustified: boolean): void {
  for (const [at, part] of parts.entries()) {
    if (isDraft(part)) {
      part.column = edges;
      if (part.frame) indentFramed(part, part.frame, isJustified);
      else indentText(part, edges, isJustified);
      const before = parts[at - 1];
      if (isDraft(before) && isRuled(before) && isRuled(part) && before.block.indent === part.block.indent)
        part.block.indent = (part.block.indent ?? 0) + APART;
    } else if (part.kind === 'table') part.table.indent = part.rect[0] - edges.left;
    else if (part.kind === 'box') {
      const { rect, padding } = part.box;
      const inner = { left: rect[0] + padding, right: rect[2] - padding };
      for (const draft of part.drafts) indentText(draft, inner, isJustified, true);
    } else {
      const [x1, , x2] = part.rect;
      const { firstLine: _, indentRight: __, align, ...place } = placeText([{ x1, x2, word: 0 }], edges);
      Object.assign(part.place, place, align && align !== 'justify' && { align });
    }
  }
}

/** The whole width of its frame is its own. */
function indentFramed(draft: Draft, { edges }: DraftFrame, isJustified: boolean) {
  const { block, column } = draft;
  if (!column) return;
  indentText(draft, edges, isJustified);
  block.indent = edges.left - column.left;
  block.indentRight = column.right - edges.right;
}

/** Lines of the next column go on in a text: they tell more of where its lines end. */
export function addLines(draft: Draft, { lines, column }: Draft, isJustified: boolean): void {
  if (!draft.column || !column) return;
  const right = draft.column.left - column.left;
  const moved = lines.map(line => ({
    ...line,
    segments: line.segments.map(segment => ({ ...segment, x: segment.x + right })),
  }));
  draft.lines.push(...moved);
  const { align: _, indent: __, indentRight: ___, firstLine: ____, ...block } = draft.block;
  draft.block = block;
  indentText(draft, draft.column, isJustified);
}

const placed = (line: BodyLine): PlacedLine => {
  const [x1, x2] = extentOf(line);
  return { x1, x2, word: line.segments[0] ? firstWordWidth(line.segments[0]) : 0 };
};

function indentText({ block, lines }: Draft, edges: ColumnEdges, isJustified: boolean, isCell = false) {
  const [first] = lines;
  if (!first) return;
  const { role, leader } = block;
  const extents = lines.map(placed);
  if (!leader && (role === 'li' || role === 'ol' || first.labelled)) {
    const x = first.segments[0]?.x ?? 0;
    const text = textOfItem({ block, lines });
    const [own] = extents as [PlacedLine];
    const place = placeText([{ ...own, x1: text }, ...extents.slice(1)], edges, { isJustified });
    const firstLine = x < text - 1 ? x - text : -Math.min(18, Math.max(place.indent ?? 0, 10));
    Object.assign(block, place, { indent: place.indent ?? 0, firstLine });
    return;
  }
  if (leader) {
    const { indent } = placeText(extents.slice(0, 1), edges);
    if (indent) block.indent = indent;
    return;
  }
  const [start, ...others] = first.segments;
  if (lines.length === 1 && start && others.length) {
    block.indent = start.x - edges.left;
    block.tabs = others.map(segment => {
      const room = edges.right - endOf(segment);
      return Math.abs(room) < 2 ? { at: edges.right - edges.left, ends: true } : { at: segment.x - edges.left };
    });
    return;
  }
  Object.assign(block, placeText(extents, edges, { isJustified: isJustified && !role, isCell }));
}

/** Where the text of an item begins: below its first letter, the other lines do. */
export function textOfItem({ block, lines }: Pick<Draft, 'block' | 'lines'>): number {
  const [first, second] = lines;
  const segment = first?.segments[0];
  if (!first || !segment) return 0;
  const next = second?.segments[0]?.x;
  if (next !== undefined && next > segment.x + 2) return next;
  if (first.labelled) return first.labelled;
  const dropped = segment.text.length - textOf(block.runs).length;
  const label = lines.length === 1 && dropped > 0 ? segment.text.slice(0, dropped) : '';
  return segment.x + (widthOf(label) / (widthOf(segment.text) || 1)) * segment.width;
}

/** What most lines of the paragraphs have from one to the next, in text sizes. */
export function usualPitch(drafts: readonly Draft[]): number | undefined {
  const own = drafts.flatMap(({ lines }) => {
    const pitch = pitchOf(lines);
    return pitch ? [[Math.round(pitch * 50) / 50, lines.length - 1] as const] : [];
  });
  return heaviest(own);
}

/** Whether the lines of most paragraphs end below each other. */
export function areJustified(drafts: readonly Draft[]): boolean {
  const long = drafts.filter(({ lines }) => lines.length > 2);
  const ends = long.map(({ lines }) =>
    lines.slice(0, -1).map(({ segments }) => endOf(segments.at(-1) as BodyLine['segments'][number])),
  );
  return ends.filter(xs => Math.max(...xs) - Math.min(...xs) < 2).length > long.length / 2;
}
