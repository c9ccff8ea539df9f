import { groupBy } from '../../../shared/groupBy';
import type { DocxLine, DocxPage } from '../pages/exportPage';
import { edgeShape } from '../pages/textLines';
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

const marginOf = ({ y }: DocxLine, { height }: DocxPage): Margin | undefined =>
  y > 0.9 * height ? 'header' : y < 0.1 * height ? 'footer' : undefined;

/**
 * Takes from the pages what half of them repeat at their top or bottom. A line whose numbers no header could show, such
 * as a stamped "000124", stays where it is.
 */
export function splitMargins(pages: readonly DocxPage[]): SplitPages {
  const found = pages.flatMap((page, index) =>
    page.lines.flatMap(line => {
      const margin = marginOf(line, page);
      const text = margin ? lineText(line) : '';
      return margin && text ? [{ margin, page: index, text, line }] : [];
    }),
  );
  const taken: Record<Margin, Set<DocxLine>> = { header: new Set(), footer: new Set() };
  const split: SplitPages = { header: [], footer: [], bodies: [] };
  for (const alike of groupBy(found, ({ margin, text }) => `${margin} ${edgeShape(text)}`).values()) {
    const [first] = alike;
    if (!first || !isRepeated(alike, pages.length)) continue;
    const { parts, firstPage, fits } = numberedText(alike, pages.length);
    const fitting = alike.filter(fits);
    if (!isRepeated(fitting, pages.length)) continue;
    for (const { line } of fitting) taken[first.margin].add(line);
    split[first.margin].push({ parts, size: first.line.size });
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
