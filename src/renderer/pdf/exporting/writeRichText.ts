import { textLines } from '../../../core/exports/pages/textLines';
import { linesToRtf } from '../../../core/exports/rtf/linesToRtf';
import { pagesToRtf } from '../../../core/exports/rtf/pagesToRtf';
import { structureOf } from '../../../core/exports/structure/structureOf';
import { linesToWpd } from '../../../core/exports/wordPerfect/linesToWpd';
import { pagesToWpd } from '../../../core/exports/wordPerfect/pagesToWpd';
import type { Rect } from '../../../core/geometry/geometry';
import { collect } from '../../../shared/collect';
import { areaDocxPage } from './areaDocxPage';
import type { ExportSource } from './exportSource';
import { extractLines, readPagesForExport } from './readPagesForExport';

export interface RichTextOptions {
  title: string;
  format: 'rtf' | 'wpd';
  /** With tables, colours, lists and headers. */
  rich: boolean;
  /** Of a rich RTF document. */
  images: boolean;
}

export async function writeRichText(source: ExportSource, { title, format, rich, images }: RichTextOptions) {
  const isRtf = format === 'rtf';
  if (!rich) {
    const pages = await collect(extractLines(source));
    return { bytes: isRtf ? linesToRtf(pages, title) : linesToWpd(pages), isEmpty: pages.every(isEmpty) };
  }
  const withPictures = images && isRtf;
  const pages = await collect(
    readPagesForExport(source, { images: withPictures, graphics: withPictures, scans: withPictures }),
  );
  const structure = structureOf(pages);
  const bytes = isRtf ? pagesToRtf(structure, title) : pagesToWpd(structure);
  return { bytes, isEmpty: pages.every(({ lines }) => isEmpty(lines)) };
}

const isEmpty = (lines: readonly unknown[]) => lines.length === 0;

export async function writeAreaRtf(source: ExportSource, area: Rect, title: string) {
  const { lines = [] } = (await areaDocxPage(source, area, { images: false })) ?? {};
  // The cells of a table stay apart.
  return lines.length ? { bytes: linesToRtf([textLines(lines, '    ')], title) } : null;
}
