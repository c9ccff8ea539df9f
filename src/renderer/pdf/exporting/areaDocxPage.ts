import { clipDocxPage } from '../../../core/exports/pages/clipDocxPage';
import type { DocxPage } from '../../../core/exports/pages/exportPage';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import type { ExportSource } from './exportSource';
import { type PageReading, readPagesForExport } from './readPagesForExport';

/** What stands in an area of the first page, which is given in its own space. Null without any text or picture. */
export async function areaDocxPage(
  source: ExportSource,
  area: Rect,
  reading: PageReading = {},
): Promise<DocxPage | null> {
  for await (const page of readPagesForExport(source, { ...reading, origin: true })) {
    const part = clipDocxPage(page, page.matrix ? transformRect(page.matrix, area) : area);
    return part.lines.length || part.images.length ? part : null;
  }
  return null;
}
