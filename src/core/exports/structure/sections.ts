import { clamp } from '../../../shared/clamp';
import type { Size } from '../../geometry/geometry';
import type { ColumnEdges, ExportStructure, MarginLine, StructuredPage } from './exportStructure';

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
  header: readonly MarginLine[];
  footer: readonly MarginLine[];
}

/** What the text and the pictures of its first column have, in points. */
export const roomIn = ({ height, columns: [first], margins }: PageSection): Size => ({
  width: first ? first.right - first.left : 0,
  height: height - margins.top - margins.bottom,
});

/** Word opens no file with other paper. */
const [LEAST_SIDE, MOST_SIDE] = [36, 1584];

/** A new one begins where pages have another size or other columns, and other headers and footers if no text goes on there. */
export function sectionsOf({ pages, header, footer }: Pick<ExportStructure, 'pages' | 'header' | 'footer'>) {
  const groups: { pages: [StructuredPage, ...StructuredPage[]]; on: number }[] = [];
  const isOn = (number: number) => (line: MarginLine) => !line.on || (number >= line.on[0] && number <= line.on[1]);
  const margins = [...header, ...footer];
  const haveSame = (a: number, b: number) => margins.every(line => isOn(a)(line) === isOn(b)(line));
  const begins = (number: number) => margins.some(({ on }) => number > 0 && on?.[0] === number);
  let number = -1;
  for (const page of pages) {
    if (!page.isBelow) number++;
    const last = groups.at(-1);
    const goesOn = page.isBelow || (page.flowsOn && !begins(number));
    if (last && isAlike(last.pages[0], page) && (goesOn || haveSame(last.on, number))) last.pages.push(page);
    else groups.push({ pages: [page], on: last && goesOn ? last.on : number });
  }
  return groups.map(({ pages: ofGroup, on }): PageSection => {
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
      header: header.filter(isOn(on)),
      footer: footer.filter(isOn(on)),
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
