import { type Rect, unionOf } from '../../document/geometry';
import type { DocxLine, DocxPage } from '../pages/exportPage';
import { columnGutters, orderColumns } from './columns';
import { decorateLines, extentOf } from './decorateLines';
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
        area: areaOf(page, body),
        columns: gutters.length + 1,
        items: pageItems(page, gutters.length ? orderColumns(lines, gutters) : lines),
      };
    }),
  };
}

function areaOf({ images }: DocxPage, lines: readonly DocxLine[]): Rect | null {
  const rects = [...images.map(({ rect }) => rect), ...lines.map(rectOf)];
  return rects.length ? rects.reduce(unionOf) : null;
}

function rectOf(line: DocxLine): Rect {
  const [left, right] = extentOf(line);
  return [left, line.y - 0.2 * line.size, right, line.y + 0.8 * line.size];
}
