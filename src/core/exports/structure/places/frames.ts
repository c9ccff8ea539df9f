// Frames and grounds of paragraphs, as large as they are drawn.
import { type Rect, unionOf } from '../../../geometry/geometry';
import type { DocxPage, ShadeRect } from '../../pages/exportPage';
import type { ColumnPart } from '../columnItems';
import { type BodyLine, extentOf } from '../decorateLines';
import type { ColumnEdges } from '../exportStructure';
import { type Draft, isDraft } from '../paragraphs';
import { FURTHEST } from './borders';
import { bottomOfLine, topOfLine } from './lineRoom';

/** Of one paragraph or several that follow each other. */
export interface DraftFrame {
  rect: Rect;
  /** Between which the text stands. */
  edges: ColumnEdges;
  first: Draft;
  last: Draft;
}

/** In points: lines of a frame that differ by less are its edges. */
const EDGE = 3;

export const holds = ([x1, y1, x2, y2]: Rect, [left, bottom, right, top]: Rect) =>
  left > x1 - EDGE && bottom > y1 - EDGE && right < x2 + EDGE && top < y2 + EDGE;

export const isSame = (a: Rect, b: Rect) => holds(a, b) && holds(b, a);

/** With a frame for each ground above and below which a line is drawn, and without the lines that are sides of frames. */
export function withFrames(page: DocxPage): DocxPage {
  const { rules } = page;
  const shades = joined(page.shades);
  const sidesOf = ([x1, y1, x2, y2]: Rect) => {
    const along = rules.filter(rule => isSame([rule.x1, y1, rule.x2, y2], [x1, y1, x2, y2]));
    return [y2, y1].map(side => along.filter(({ y }) => Math.abs(y - side) < EDGE));
  };
  const lined = shades.flatMap(({ rect }) => {
    const [upper, lower] = sidesOf(rect);
    const color = lower?.length ? upper?.[0]?.color : undefined;
    return color && !page.boxes.some(box => isSame(box.rect, rect)) ? [{ rect, color }] : [];
  });
  const boxes = [...page.boxes, ...lined];
  const sides = new Set(boxes.flatMap(({ rect }) => sidesOf(rect).flat()));
  return { ...page, shades, boxes, rules: rules.filter(rule => !sides.has(rule)) };
}

/** Some programs draw the ground of several paragraphs one by one. */
function joined(shades: readonly ShadeRect[]): ShadeRect[] {
  const all: ShadeRect[] = [];
  for (const shade of shades) {
    const last = all.at(-1);
    const [x1, y1, x2, y2] = shade.rect;
    const [left, bottom, right] = last?.rect ?? shade.rect;
    const isNext = Math.abs(x1 - left) < 1 && Math.abs(x2 - right) < 1 && Math.abs(y2 - bottom) < 1;
    if (last && isNext && last.color === shade.color) last.rect = unionOf(last.rect, [x1, y1, x2, y2]);
    else all.push({ ...shade });
  }
  return all;
}

/** Where a text of one line stands in the middle. */
const USUAL = 5;

/** Tells paragraphs how large their frame or ground is, where the format can draw it so. */
export function frameParts(parts: readonly ColumnPart[]): void {
  for (let at = 0; at < parts.length; at++) {
    const rect = groundOf(parts[at]);
    if (!rect) continue;
    let end = at + 1;
    while (groundOf(parts[end]) === rect) end++;
    const drafts = parts.slice(at, end) as [Draft, ...Draft[]];
    const edges = edgesIn(rect, drafts);
    if (edges) {
      const frame = { rect, edges, first: drafts[0], last: drafts.at(-1) as Draft };
      for (const draft of drafts) draft.frame = frame;
    }
    at = end - 1;
  }
}

const groundOf = (part: ColumnPart | undefined) => (isDraft(part) ? part.lines[0]?.ground : undefined);

function edgesIn([x1, y1, x2, y2]: Rect, drafts: readonly Draft[]): ColumnEdges | undefined {
  const lines = drafts.flatMap(draft => draft.lines);
  const [first, last] = [lines[0], lines.at(-1)] as [BodyLine, BodyLine];
  if (y2 - topOfLine(first) > FURTHEST || bottomOfLine(last) - y1 > FURTHEST) return undefined;
  const isPlain = ({ block: { role, leader } }: Draft) => !leader && role !== 'li' && role !== 'ol';
  if (!drafts.every(isPlain) || lines.some(({ segments, labelled }) => segments.length > 1 || labelled))
    return undefined;
  const starts = drafts.map(draft => Math.min(...draft.lines.map(line => extentOf(line)[0])) - x1);
  const left = Math.min(...starts);
  const right = x2 - Math.max(...lines.map(line => extentOf(line)[1]));
  if (lines.length === 1 && (left > FURTHEST || Math.abs(left - right) < 2)) {
    const room = Math.min(left, right, USUAL);
    return { left: x1 + room, right: x2 - room };
  }
  // Each would have a frame of its own width.
  if (left > FURTHEST || starts.some(start => start > left + 2)) return undefined;
  return { left: x1 + Math.max(0, left), right: x2 - Math.max(0, Math.min(left, right - 1)) };
}
