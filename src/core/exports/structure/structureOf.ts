import type { DocxPage } from '../pages/exportPage';
import { columnGutters, orderColumns } from './columns';
import { decorateLines } from './decorateLines';
import type { ExportStructure } from './exportStructure';
import { splitMargins } from './margins';
import { pageItems } from './pageItems';

/** What a document is made of, as its pages show it. Word, RTF and WordPerfect files are written from it. */
export function structureOf(pages: readonly DocxPage[]): ExportStructure {
  const { header, footer, firstPage = 1, bodies } = splitMargins(pages);
  return {
    header,
    footer,
    firstPage,
    pages: pages.map((page, index) => {
      const body = bodies[index] ?? [];
      const gutters = columnGutters({ width: page.width, lines: body });
      const lines = decorateLines(page, body);
      return {
        width: page.width,
        height: page.height,
        columns: gutters.length + 1,
        items: pageItems(page, gutters.length ? orderColumns(lines, gutters) : lines),
      };
    }),
  };
}
