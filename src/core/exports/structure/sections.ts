import { clamp } from '../../../shared/clamp';
import type { Size } from '../../geometry/geometry';
import type { ExportStructure, StructuredPage } from './exportStructure';

export interface PageSection {
  pages: StructuredPage[];
  /** In points. */
  width: number;
  height: number;
  columns: number;
  /** Between them. */
  gap: number;
  /** The section goes on where the one before ends, on the same sheet. */
  isBelow: boolean;
  margins: { left: number; right: number; top: number; bottom: number };
}

/** What its text and pictures have, in points. */
export const roomIn = ({ width, height, columns, gap, margins }: PageSection): Size => ({
  width: (width - margins.left - margins.right - (columns - 1) * gap) / columns,
  height: height - margins.top - margins.bottom,
});

/** Word opens no file with other paper. */
const [LEAST_SIDE, MOST_SIDE] = [36, 1584];

/** A new one begins where pages have another size or other columns. */
export function sectionsOf({ pages }: Pick<ExportStructure, 'pages'>): PageSection[] {
  const groups: StructuredPage[][] = [];
  for (const page of pages) {
    const [last] = groups.at(-1) ?? [];
    if (last && last.columns === page.columns && isNear(last.width, page.width) && isNear(last.height, page.height)) {
      groups.at(-1)?.push(page);
    } else {
      groups.push([page]);
    }
  }
  return groups.map(ofGroup => {
    const [first] = ofGroup as [StructuredPage];
    const { columns, gap = 0, isBelow = false } = first;
    const [width, height] = [first.width, first.height].map(side => clamp(side, LEAST_SIDE, MOST_SIDE)) as [
      number,
      number,
    ];
    // All pages of a size have the same ones: parts of a page must.
    const alike = pages.filter(page => isNear(first.width, page.width) && isNear(first.height, page.height));
    const written = alike.filter(page => !isPicture(page));
    return {
      pages: ofGroup,
      width,
      height,
      columns,
      gap,
      isBelow,
      margins: marginsOf(written.length ? written : alike, first),
    };
  });
}

/** A whole one has no margins, which text would then lack. */
const isPicture = ({ items: [first, ...others], width, height }: StructuredPage) =>
  first?.kind === 'image' &&
  !others.length &&
  isNear(first.image.rect[2], width) &&
  isNear(first.image.rect[3], height);

const isNear = (a: number, b: number) => Math.abs(a - b) < 1;

/** The margins of the page that has the least room around it, as far as printers reach. */
function marginsOf(pages: readonly StructuredPage[], { width, height }: StructuredPage): PageSection['margins'] {
  const areas = pages.flatMap(({ area }) => (area ? [area] : []));
  const least = (sides: number[], most: number) => clamp(Math.min(most, ...sides), Math.min(28, most), most);
  return {
    left: least(
      areas.map(([x1]) => x1),
      0.15 * width,
    ),
    right: least(
      areas.map(([, , x2]) => width - x2),
      0.15 * width,
    ),
    top: least(
      areas.map(([, , , y2]) => height - y2),
      0.12 * height,
    ),
    bottom: least(
      areas.map(([, y1]) => y1 - 0.025 * height),
      0.08 * height,
    ),
  };
}
