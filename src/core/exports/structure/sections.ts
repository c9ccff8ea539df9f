import { clamp } from '../../../shared/clamp';
import type { Size } from '../../geometry/geometry';
import type { ColumnEdges, ExportStructure, StructuredPage } from './exportStructure';

export interface PageSection {
  pages: StructuredPage[];
  /** In points. */
  width: number;
  height: number;
  columns: readonly ColumnEdges[];
  /** A line is drawn between the columns. */
  isRuled: boolean;
  /** The section goes on where the one before ends, on the same sheet. */
  isBelow: boolean;
  margins: { left: number; right: number; top: number; bottom: number };
}

/** What the text and the pictures of its first column have, in points. */
export const roomIn = ({ height, columns: [first], margins }: PageSection): Size => ({
  width: first ? first.right - first.left : 0,
  height: height - margins.top - margins.bottom,
});

/** Word opens no file with other paper. */
const [LEAST_SIDE, MOST_SIDE] = [36, 1584];

/** A new one begins where pages have another size or other columns. */
export function sectionsOf({ pages }: Pick<ExportStructure, 'pages'>): PageSection[] {
  const groups: [StructuredPage, ...StructuredPage[]][] = [];
  for (const page of pages) {
    const last = groups.at(-1);
    if (last && isAlike(last[0], page)) last.push(page);
    else groups.push([page]);
  }
  return groups.map(ofGroup => {
    const [{ width, height, columns, top, bottom, isBelow = false, isRuled = false }] = ofGroup;
    const paper = { width: clamp(width, LEAST_SIDE, MOST_SIDE), height: clamp(height, LEAST_SIDE, MOST_SIDE) };
    const [across, down] = [paper.width / width, paper.height / height];
    const fitting = columns.map(({ left, right }) => ({ left: left * across, right: right * across }));
    return {
      pages: ofGroup,
      ...paper,
      columns: fitting,
      isRuled,
      isBelow,
      margins: {
        left: fitting[0]?.left ?? 0,
        right: paper.width - (fitting.at(-1)?.right ?? paper.width),
        top: (height - top) * down,
        bottom: bottom * down,
      },
    };
  });
}

const isAlike = (a: StructuredPage, b: StructuredPage) =>
  isNear(a.width, b.width) &&
  isNear(a.height, b.height) &&
  a.isRuled === b.isRuled &&
  a.columns.length === b.columns.length &&
  a.columns.every(({ left, right }, at) => {
    const other = b.columns[at] as ColumnEdges;
    return Math.abs(left - other.left) < SAME_COLUMN && Math.abs(right - other.right) < SAME_COLUMN;
  });

/** In points. */
const SAME_COLUMN = 4;

const isNear = (a: number, b: number) => Math.abs(a - b) < 1;
