import { groupBy } from '../../../shared/groupBy';
import type { DocxLine, DocxPage, DocxSegment } from '../pages/exportPage';
import { edgeShape } from '../pages/textLines';
import { isPale } from '../pages/windowsLook';
import type { MarginLine } from './exportStructure';
import { numberedText } from './pageNumbers';

export interface SplitPages {
  header: MarginLine[];
  footer: MarginLine[];
  /** What is left of the lines of each page. */
  bodies: DocxLine[][];
  /** The number of the first page, by what stands in its margins. */
  firstPage?: number;
}

export const lineText = ({ segments }: Pick<DocxLine, 'segments'>) =>
  segments
    .map(({ text }) => text)
    .join(' ')
    .replace(/\s+/g, ' ')
    .trim();

type Margin = 'header' | 'footer';

/** More of them are copies of one form. */
const MOST_LINES = 6;

/** As high as on an upright page, also where the paper lies on its side. */
function marginOf({ y }: DocxLine, { width, height }: DocxPage): Margin | undefined {
  const room = Math.min(0.1 * Math.max(width, height), 0.15 * height);
  return y > height - room ? 'header' : y < room ? 'footer' : undefined;
}

const tablesOf = ({ segments }: DocxLine) => segments.flatMap(({ cell }) => (cell ? [cell.table] : []));

type Place = 'left' | 'center' | 'right';
const PLACES: readonly Place[] = ['left', 'center', 'right'];

function placeOf({ x, width }: DocxSegment, page: DocxPage): Place {
  const middle = x + width / 2;
  if (Math.abs(middle - page.width / 2) < 0.04 * page.width) return 'center';
  return middle > 0.6 * page.width ? 'right' : 'left';
}

/** The stretches of a line, parted by tabs that lead to the middle and to the right. */
function marginText(line: DocxLine, page: DocxPage) {
  const { segments } = line;
  const places = segments.map(segment => PLACES.indexOf(placeOf(segment, page)));
  if (segments.length < 2 || places.some((place, index) => place <= (places[index - 1] ?? -1))) return lineText(line);
  return segments
    .map(
      (segment, index) =>
        '\t'.repeat((places[index] ?? 0) - (places[index - 1] ?? 0)) + lineText({ segments: [segment] }),
    )
    .join('');
}

/**
 * Takes from the pages what half of them repeat at their top or bottom. A line whose numbers no header could show, such
 * as a stamped "000124", stays where it is.
 */
export function splitMargins(pages: readonly DocxPage[]): SplitPages {
  const found = pages.flatMap((page, index) => {
    const tables = new Set(page.lines.flatMap(line => (marginOf(line, page) ? [] : tablesOf(line))));
    return page.lines.flatMap(line => {
      // The first rows of a table on the page belong to that.
      const margin = tablesOf(line).some(table => tables.has(table)) ? undefined : marginOf(line, page);
      const text = margin ? marginText(line, page) : '';
      return margin && text ? [{ margin, page: index, text, line }] : [];
    });
  });
  const taken: Record<Margin, Set<DocxLine>> = { header: new Set(), footer: new Set() };
  const split: SplitPages = { header: [], footer: [], bodies: [] };
  for (const alike of groupBy(found, ({ margin, text }) => `${margin} ${edgeShape(text)}`).values()) {
    const [first] = alike;
    if (!first || !isRepeated(alike, pages.length)) continue;
    const { parts, firstPage, fits } = numberedText(alike, pages.length);
    const fitting = alike.filter(fits);
    if (!isRepeated(fitting, pages.length)) continue;
    for (const { line } of fitting) taken[first.margin].add(line);
    const { line, page } = first;
    const place = pages[page] && line.segments[0] ? placeOf(line.segments[0], pages[page]) : 'center';
    const align = /\t/.test(first.text) || place === 'left' ? undefined : place;
    const { size, color } = line;
    split[first.margin].push({ parts, size, ...(align && { align }), ...(color && !isPale(color) && { color }) });
    if (firstPage !== undefined) split.firstPage ??= firstPage;
  }
  for (const margin of ['header', 'footer'] as const) {
    if (split[margin].length <= MOST_LINES) continue;
    split[margin] = [];
    taken[margin].clear();
  }
  split.bodies = pages.map(({ lines }) => lines.filter(line => !taken.header.has(line) && !taken.footer.has(line)));
  return split;
}

const isRepeated = (lines: readonly { page: number }[], pageCount: number) =>
  new Set(lines.map(({ page }) => page)).size >= Math.max(2, pageCount / 2);
