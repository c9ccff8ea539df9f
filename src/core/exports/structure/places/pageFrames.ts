import { clamp } from '../../../../shared/clamp';
import { groupBy } from '../../../../shared/groupBy';
import { heaviest } from '../../../../shared/heaviest';
import type { ColumnPart } from '../columnItems';
import { type BodyLine, extentOf } from '../decorateLines';
import type { ColumnEdges } from '../exportStructure';
import type { PagePart } from '../pageParts';
import { heightsOf, takesNoLine } from './placeParts';
import { textEdges } from './textEdges';

/** Where the text of all pages of one size stands. */
export interface PageFrame extends ColumnEdges {
  top: number;
  bottom: number;
}

/** What a page may hold more than it did, in points. */
export const SPARE = 24;

/** A page has to hold what it held, and no line more where its text goes on by itself. */
export const bottomMargin = (lowest: number, flows: boolean) =>
  flows ? Math.max(0, lowest - 4) : clamp(lowest - SPARE, Math.min(lowest, 12), 57);

interface FilledPart {
  part: PagePart;
  columns: ColumnPart[][];
}

/** For each part of a page. All pages of one size have the same. */
export function framesOf(parts: readonly FilledPart[], pitch: number): PageFrame[] {
  const alike = groupBy(parts, ({ part: { page } }) => `${Math.round(page.width)} ${Math.round(page.height)}`);
  const frames = new Map<FilledPart, PageFrame>();
  for (const ofSize of alike.values()) {
    const frame = frameOf(ofSize, pitch);
    for (const part of ofSize) frames.set(part, frame);
  }
  return parts.map(part => frames.get(part) as PageFrame);
}

/** What the pages of one size have between their margins. */
function frameOf(alike: readonly FilledPart[], pitch: number): PageFrame {
  const { width = 0, height = 0 } = alike[0]?.part.page ?? {};
  const extents = (lines: readonly BodyLine[] = []) => lines.map(extentOf);
  const starts = alike.flatMap(({ part }) => extents(part.columns[0]?.lines).map(([x]) => x));
  const ends = alike.flatMap(({ part }) => extents(part.columns.at(-1)?.lines).map(([, x]) => x));
  const heights = alike.flatMap(({ part: { page, lowest = Infinity }, columns }) => {
    const ofParts = columns.flat().flatMap(part => (takesNoLine(part) ? [] : [heightsOf(part, pitch)]));
    const [top, bottom] = [Math.max(...ofParts.map(([y]) => y)), Math.min(lowest, ...ofParts.map(([, y]) => y))];
    return ofParts.length ? [{ page, top, bottom }] : [];
  });
  return {
    ...textEdges(starts, ends, width),
    ...heightsOfText([...groupBy(heights, ({ page }) => page).values()], height),
  };
}

/** Of pages whose text begins at one height. */
const MOST_PAGES = 0.5;

/** Of the page: what begins lower has room above it, and no high margin. */
const LOWEST_TOP = 0.5;

/** Where the text of most pages begins, if what stands higher on others fits all the same, and ends. */
function heightsOfText(pages: readonly { top: number; bottom: number }[][], height: number) {
  if (!pages.length) return { top: 0.92 * height, bottom: 0.08 * height };
  const texts = pages.map(parts => ({
    top: Math.min(height, Math.max(...parts.map(({ top }) => top))),
    bottom: Math.min(...parts.map(({ bottom }) => bottom)),
  }));
  const [highest, lowest] = [Math.max(...texts.map(({ top }) => top)), Math.min(...texts.map(({ bottom }) => bottom))];
  const usual = heaviest(texts.map(({ top }) => [Math.round(top), 1])) ?? highest;
  const alike = texts.filter(({ top }) => Math.abs(top - usual) < 1.5);
  const top = Math.max(...alike.map(({ top }) => top));
  const fits =
    alike.length > 1 &&
    alike.length > MOST_PAGES * texts.length &&
    texts.every(text => text.top - text.bottom <= top - lowest);
  return { top: Math.max(LOWEST_TOP * height, fits ? top : highest), bottom: lowest };
}

/** The outer edges of the first and the last column are those of the page. */
export function columnEdges({ columns }: PagePart, frame: PageFrame): ColumnEdges[] {
  return columns.map(({ edges }, at) => {
    const next = columns[at + 1];
    return {
      left: at ? edges.left : frame.left,
      right: next ? Math.min(edges.right, next.edges.left) : frame.right,
    };
  });
}
